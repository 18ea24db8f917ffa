#pragma once

#include <initializer_list>
#include <memory>
#include <vector>

/// A list that is handed on without a copy of what is in it. Whoever made it may keep it, and
/// change it for all.
template <class T>
class SharedList {
 public:
  using List = std::vector<T>;
  using value_type = T;
  using const_iterator = typename List::const_iterator;

  SharedList() : SharedList(List()) {}
  SharedList(std::initializer_list<T> items) : SharedList(List(items)) {}
  SharedList(List items) : _list(std::make_shared<List>(std::move(items))) {}  // NOLINT
  /// Null is an empty one.
  SharedList(std::shared_ptr<List> list) : SharedList() {  // NOLINT
    if (list) _list = std::move(list);
  }

  bool empty() const { return _list->empty(); }
  size_t size() const { return _list->size(); }
  const T& front() const { return _list->front(); }
  const T& operator[](size_t index) const { return (*_list)[index]; }
  auto begin() const { return _list->begin(); }
  auto end() const { return _list->end(); }

 private:
  std::shared_ptr<const List> _list;
};
