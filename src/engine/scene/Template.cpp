/*
 * Keeps template texts, builds each into a hidden prototype tree when it is first prepared, and
 * makes live objects by copying that tree. Reading only parses: the objects come with `Prepare`,
 * which lets TemplateBuilder work below the shelf's switched-off top. Instantiating prepares the
 * file, copies its prototype, lets the caller fill the copy and then activates it. A broken or
 * absent template still yields an object, so callers get a reference either way.
 */
#include "engine/scene/Template.h"

#include "engine/Log.h"
#include "engine/scene/TemplateBuilder.h"
#include "engine/scene/TreeCopy.h"
#include "engine/scene/World.h"

std::shared_ptr<const TemplateFile> (*findLoadedTemplate)(std::string_view key) = nullptr;

/// Where the built templates stand: a world of their own that never runs, below an object that is
/// switched off, so that no hook ever sees them.
class TemplateShelf {
 public:
  static TemplateShelf& Instance() {
    // Never deleted: a template held by a static object may be destroyed at exit, and its
    // destructor still needs the shelf.
    static TemplateShelf& shelf = *new TemplateShelf;
    return shelf;
  }
  Object& Top() { return *_top; }
  void Remove(Object& prototype) {
    prototype.Destroy();
    _world->RunDestruction();
    // This world has no frames, which would empty the list. Nobody here waits to hear of a size.
    _world->_spoiledRects.clear();
  }

 private:
  TemplateShelf() {
    _world = World::MakeAside().release();
    _top = &Object::Create("templates", *_world);
    // Switched off before anything stands below it, so prototypes are inactive from their first
    // moment.
    _top->SetActive(false);
  }
  World* _world;
  Object* _top;
};

namespace {
std::map<std::string, std::shared_ptr<const TemplateFile>, std::less<>>& AddedTemplates() {
  static auto& added = *new std::map<std::string, std::shared_ptr<const TemplateFile>, std::less<>>;
  return added;
}
}  // namespace

TemplateFile::TemplateFile(std::unique_ptr<Contents> contents) : _contents(std::move(contents)) {}

TemplateFile::~TemplateFile() {
  if (_contents->prototype) TemplateShelf::Instance().Remove(*_contents->prototype);
}

std::shared_ptr<TemplateFile> TemplateFile::Read(std::string key, std::string text,
                                                 std::string path) {
  auto source = std::make_shared<Contents::Source>();
  source->path = path.empty() ? key : std::move(path);
  source->text = std::move(text);
  source->document = JsonDocument(source->text, handWrittenJson);
  auto contents = std::make_unique<Contents>();
  contents->key = std::move(key);
  if (source->document) {
    // Points into the document that `source` owns, so the contents must hold the source as long as
    // the root. A text that doesn't parse leaves the root null.
    contents->root = &source->document.Root();
    contents->needs = TemplateBuilder::FindNeeds(*contents->root);
  } else {
    contents->faults.push_back(fmt::format("{}:{}: this is no JSON: {}", source->path,
                                           source->document.ErrorLine(), source->document.Error()));
  }
  contents->source = std::move(source);
  return std::shared_ptr<TemplateFile>(new TemplateFile(std::move(contents)));
}

std::shared_ptr<TemplateFile> TemplateFile::InPlace(const Contents& outer, const JsonValue& node,
                                                    std::string key) {
  auto contents = std::make_unique<Contents>();
  contents->key = std::move(key);
  contents->source = outer.source;
  contents->root = &node;
  return std::shared_ptr<TemplateFile>(new TemplateFile(std::move(contents)));
}

const std::string& TemplateFile::Key() const {
  return _contents->key;
}
const std::vector<std::string>& TemplateFile::Needs() const {
  return _contents->needs;
}

const std::vector<std::string>& TemplateFile::Faults() const {
  // Before this the list can hold only the parser's fault; those of building come with it.
  Prepare();
  return _contents->faults;
}

void TemplateFile::Prepare() const {
  Contents& contents = *_contents;
  // `preparing` stops a second entry while the builder runs. `TemplateBuilder::Make` reads the
  // same flag to report a template that contains itself.
  if (contents.prototype || contents.preparing) return;
  contents.preparing = true;
  Object& shelf = TemplateShelf::Instance().Top();
  if (contents.root) TemplateBuilder(contents).Build(shelf);
  if (!contents.prototype) {
    // Something must stand there: whoever instantiates it goes on.
    contents.prototype = &Object::Create(contents.key.substr(contents.key.rfind('/') + 1), &shelf);
  }
  contents.preparing = false;
  for (const std::string& fault : contents.faults) LogError("{}", fault);
}

void AddTemplate(std::string key, std::string text) {
  // A second text under the same key takes the place of the first; templates that already hold the
  // first file keep it alive.
  AddedTemplates()[key] = TemplateFile::Read(key, std::move(text));
}

std::shared_ptr<const TemplateFile> FindTemplate(std::string_view key) {
  auto found = AddedTemplates().find(key);
  if (found != AddedTemplates().end()) return found->second;
  return findLoadedTemplate ? findLoadedTemplate(key) : nullptr;
}

namespace detail {
Object& Instantiate(const AnyTemplate& source, Under parent, const ComponentType* wanted,
                    const Fill& fill) {
  if (!source.file) {
    LogError("instantiated a template that isn't there{}",
             wanted ? fmt::format(", for a {}", wanted->name) : "");
    Object& empty =
        parent.Parent() ? Object::Create("Missing", parent.Parent()) : Object::Create("Missing");
    if (fill) fill(empty);
    return empty;
  }
  source.file->Prepare();
  return Copy(*source.file->_contents->prototype, parent.Parent(), fill);
}

Object& Copy(Object& original, Object* parent, const Fill& fill) {
  TreeCopy copy(original, parent);
  // Must stay before `Activate`: the copy's hooks are to find what the caller filled in.
  if (fill) fill(copy.Root());
  copy.Activate();
  return copy.Root();
}

const TypeInfo& TemplateType() {
  // One table serves `Template<T>` for every `T`, as they add no data to AnyTemplate.
  static const TypeInfo& type = [&]() -> const TypeInfo& {
    TypeInfo& type = NewTable<AnyTemplate>(TypeInfo::Kind::Template);
    type.name = "template";
    return type;
  }();
  return type;
}
}  // namespace detail
