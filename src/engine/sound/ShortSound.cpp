#include "engine/sound/ShortSound.h"

#include "engine/sound/VorbisFile.h"

ShortSound::~ShortSound() {
  if (_buffer) alDeleteBuffers(1, &_buffer);
}

void ShortSound::Decode() {
  if (_state != State::Waiting) return;
  const std::unique_ptr<VorbisFile> file = VorbisFile::Open(_file);
  if (!file) {
    _state = State::Failed;
    return;
  }
  std::vector<int16_t> samples(file->Length() * file->Channels());
  samples.resize(file->Read(samples));
  alGenBuffers(1, &_buffer);
  _isMono = file->Channels() == 1;
  alBufferData(_buffer, _isMono ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
               static_cast<ALsizei>(samples.size() * sizeof(int16_t)), file->Rate());
  _state = State::Ready;
}
