/*
 * Tests the tree of nodes against a plain model that goes through the same changes. Trees draws
 * random operations, applies each to a real node and to its model, and compares descriptions of
 * both documents, directly and after a way through text. The model also predicts which changes
 * must be refused. Two more tests read one document from several threads and build a tree that is
 * far too deep for recursion.
 */
#include <algorithm>
#include <gtest/gtest.h>
#include <map>
#include <random>
#include <thread>

#include "platform/Text.h"
#include "platform/com/ComError.h"
#include "platform/xml/XmlDocument.h"
#include "platform/xml/XmlSchemas.h"

namespace dtm {

namespace {

using Type = XmlNode::Type;

// Prefixes are one letter long, so a colon can only be the second character. Models of documents,
// texts and comments have an empty name and must not be asked for its parts, as written[1] would
// lie behind its end.
struct Name {
  const char16_t* written;
  const char16_t* uri;

  std::u16string_view Prefix() const { return std::u16string_view(written, written[1] == u':' ? 1 : 0); }
  std::u16string_view Local() const { return written + (written[1] == u':' ? 2 : 0); }
};
// The names collide on purpose: p stands for U and for V, U is reached by p and by q, and the last
// namespace has characters that must be escaped.
constexpr Name kNames[] = {{u"a", u""},    {u"b", u""},    {u"a", u"D"},   {u"b", u"D"},   {u"a", u"E"},
                           {u"p:a", u"U"}, {u"p:b", u"U"}, {u"p:a", u"V"}, {u"q:a", u"U"}, {u"q:b", u"<&\">"}};

// What a node is, told without prefixes and declarations, which may change on the way through a text.
std::u16string Describe(const XmlNode& node) {
  if (node.GetType() == Type::kText) return node.Text();
  if (node.GetType() == Type::kComment) return u"<!" + node.Text() + u">";
  std::u16string text = u"<{" + node.NamespaceUri() + u"}" + node.LocalName();
  // Sorts the attributes, so that their order doesn't count.
  std::map<std::u16string, std::u16string> attributes;
  for (const auto& a : node.Attributes()) attributes[u"{" + a.NamespaceUri() + u"}" + a.LocalName()] = a.Text();
  for (const auto& [name, value] : attributes) text += u" " + name + u"=" + value;
  text += u">";
  // Neighbouring texts run together here. A parser joins them into one node, and the description
  // stays the same.
  for (const auto& child : node.Children()) text += Describe(child);
  return text + u"</>";
}

// A plain model of the same tree.
struct Model {
  using Ptr = std::shared_ptr<Model>;

  // Has to match the other Describe character by character, including the "{uri}name" keys by
  // which both sort attributes.
  std::u16string Describe() const {
    if (type == Type::kText) return text;
    if (type == Type::kComment) return u"<!" + text + u">";
    std::u16string result = type == Type::kDocument ? u"<{}" : u"<{" + Uri() + u"}" + std::u16string(name.Local());
    for (const auto& [key, attribute] : attributes) result += u" " + key + u"=" + attribute.second;
    result += u">";
    for (const auto& child : children) result += child->Describe();
    return result + u"</>";
  }
  std::u16string Uri() const { return name.uri; }

  Ptr Copy() const {
    // The copied model still shares its children with the original, so the loop replaces them with
    // copies of their own.
    auto copy = std::make_shared<Model>(*this);
    copy->parent = nullptr;
    for (auto& child : copy->children) {
      child = child->Copy();
      child->parent = copy.get();
    }
    return copy;
  }

  // A node contains itself, which lets CanTake refuse to put a node into itself as well as into
  // its descendants.
  bool Contains(const Model* other) const {
    while (other && other != this) other = other->parent;
    return other == this;
  }
  bool HasElement() const {
    return std::any_of(children.begin(), children.end(), [](const Ptr& c) { return c->type == Type::kElement; });
  }
  bool CanTake(const Model& child) const {
    if (child.type == Type::kDocument || child.Contains(this)) return false;
    if (type == Type::kElement) return true;
    // A document takes comments and one element, but no text. An element that is its child already
    // may be moved within it.
    return type == Type::kDocument && child.type != Type::kText &&
           (child.type == Type::kComment || !HasElement() || child.parent == this);
  }
  // Whether an attribute can have this name beside what the element says about its prefix.
  bool CanHave(const Name& added) const {
    if (type != Type::kElement || (added.Prefix().empty() && *added.uri)) return false;
    // Within one element a prefix can have one meaning: p:a in U as the element's name rules out
    // an attribute p:a in V. Without a prefix there is nothing to clash, as such an attribute is
    // in no namespace.
    const auto agrees = [&added](const Name& other) {
      return other.Prefix() != added.Prefix() || std::u16string_view(other.uri) == added.uri;
    };
    return added.Prefix().empty() ||
           (agrees(name) && std::all_of(declared.begin(), declared.end(), agrees) &&
            std::all_of(attributes.begin(), attributes.end(), [&](const auto& a) { return agrees(a.second.first); }));
  }

  void Unlink() {
    // The caller must hold a Ptr to this node, since the parent's may be the last one otherwise.
    if (parent) std::erase_if(parent->children, [this](const Ptr& c) { return c.get() == this; });
    parent = nullptr;
  }
  void Insert(const Ptr& child, const Ptr& next) {
    child->Unlink();
    // A null `next` is not found among the children, so the child goes to the end.
    children.insert(std::find(children.begin(), children.end(), next), child);
    child->parent = this;
  }

  Type type;
  Name name{u"", u""};
  std::u16string text;
  // By "{uri}name", with the written name and the value.
  std::map<std::u16string, std::pair<Name, std::u16string>> attributes;
  std::vector<Name> declared;
  std::vector<Ptr> children;
  Model* parent = nullptr;
};

class Trees {
 public:
  explicit Trees(unsigned seed) : random_(seed) {
    // The two documents stay at the front of the list, where the comparison expects them.
    for (int i = 0; i < 2; ++i) pairs_.push_back({XmlDocument(), std::make_shared<Model>(Model{Type::kDocument}), i});
  }

  void ChangeAndCompare(int changes) {
    for (int i = 0; i < changes; ++i) {
      const auto what = Change();
      for (std::size_t k = 0; k < 2; ++k) {
        const auto expected = pairs_[k].model->Describe();
        ASSERT_EQ(ToUtf8(Describe(pairs_[k].node)), ToUtf8(expected)) << what;
        // A document without an element has no text that could be parsed again.
        if (!pairs_[k].model->HasElement()) continue;
        ASSERT_EQ(ToUtf8(Describe(XmlDocument::FromText(pairs_[k].node.Xml()))), ToUtf8(expected)) << what;
      }
    }
    // Handles outlive their documents.
    pairs_.erase(pairs_.begin(), pairs_.begin() + 2);
    // Describe only goes downwards, so parent pointers into the two models just released do no
    // harm.
    for (const auto& pair : pairs_) ASSERT_EQ(ToUtf8(Describe(pair.node)), ToUtf8(pair.model->Describe()));
  }

 private:
  struct Pair {
    XmlNode node;
    Model::Ptr model;
    int document;
  };

  template <typename List>
  auto& Any(List& list) {
    return list[random_() % std::size(list)];
  }

  // What can't be done is refused and changes nothing.
  template <typename Action>
  bool Do(bool can, Action action) {
    // The model may follow only when this returns true. A change that succeeds against the model's
    // prediction fails the test and returns false.
    try {
      action();
      EXPECT_TRUE(can);
      return can;
    } catch (const ComError& error) {
      EXPECT_FALSE(can) << ToUtf8(error.Description());
      return false;
    }
  }

  // Tells the models that a node was inserted, as itself or as a copy.
  void FollowInsertion(const Pair& parent, const Pair& child, const Model::Ptr& next, const XmlNode& inserted) {
    // Putting a node before itself changes nothing.
    if (next == child.model) return;
    const bool moves = parent.document == child.document;
    // Within a document the node itself moves. Between documents a copy is inserted, and the
    // original still leaves its old place.
    const auto model = moves ? child.model : child.model->Copy();
    child.model->Unlink();
    parent.model->Insert(model, next);
    // The copy is a node of its own from now on, next to the original, which stays in the list
    // without a parent.
    if (!moves) pairs_.push_back({inserted, model, parent.document});
  }

  const char* Change() {
    // Copies, because push_back below may move the pairs to which references would point.
    const Pair target = Any(pairs_);
    const Pair other = Any(pairs_);
    XmlNode node = target.node;
    Model& model = *target.model;
    const Name& name = Any(kNames);
    const std::u16string value = Any(kValues);
    // Of twelve equally likely draws, two insert and one clones.
    switch (random_() % 12) {
      case 0: {
        const auto element = std::make_shared<Model>(Model{Type::kElement, name});
        if (name.Prefix().empty() && !*name.uri) return "nothing";  // its meaning depends on the place
        XmlNode added;
        if (Do(model.CanTake(*element), [&] { added = node.AddElement(name.written, name.uri); })) {
          model.Insert(element, nullptr);
          pairs_.push_back({added, element, target.document});
        }
        return "add element";
      }
      case 1:
        pairs_.push_back({node.CreateElement(name.written, name.uri),
                          std::make_shared<Model>(Model{Type::kElement, name}), target.document});
        return "create element";
      case 2: {
        const bool is_text = random_() % 2;
        auto found = XmlDocument::FromText(is_text ? u"<a>x</a>" : u"<a><!--<c>--></a>").Root().FirstChild();
        found.Remove();
        const Model found_model{is_text ? Type::kText : Type::kComment, {u"", u""}, is_text ? u"x" : u"<c>"};
        // Gets a new document number, so that inserting it elsewhere is expected to make a copy.
        pairs_.push_back({found, std::make_shared<Model>(found_model), ++documents_});
        return "take text or comment";
      }
      case 3:
      case 4: {
        // With three children, place runs from 0 to 3, and 3 means the end. The model's index also
        // finds the real child, as both keep the same order.
        const auto place = random_() % (model.children.size() + 1);
        const auto next = place < model.children.size() ? model.children[place] : nullptr;
        XmlNode inserted;
        const auto next_node = next ? node.Children()[place] : XmlNode();
        if (Do(model.CanTake(*other.model), [&] { inserted = node.InsertBefore(other.node, next_node); })) {
          FollowInsertion(target, other, next, inserted);
        }
        return "insert";
      }
      case 5:
        if (Do(model.parent != nullptr, [&] { node.Remove(); })) model.Unlink();
        return "remove";
      case 6:
        if (Do(model.CanHave(name), [&] { node.SetAttribute(name.written, value, name.uri); })) {
          // p:a and q:a in U share a key, so the later one replaces the earlier, prefix included.
          const auto key = u"{" + std::u16string(name.uri) + u"}" + std::u16string(name.Local());
          model.attributes.insert_or_assign(key, std::pair(name, value));
        }
        return "set attribute";
      case 7: {
        // Removal goes by the written name, while the map is sorted by namespace, so it has to be
        // searched.
        const auto is_named = [&name](const auto& attribute) {
          return std::u16string_view(attribute.second.first.written) == name.written;
        };
        EXPECT_EQ(node.RemoveAttribute(name.written), std::erase_if(model.attributes, is_named) == 1);
        return "remove attribute";
      }
      case 8: {
        if (model.type == Type::kComment) return "nothing";  // a line break in a comment does not survive a text
        if (!Do(model.type != Type::kDocument, [&] { node.SetText(value); })) return "refuse text";
        if (model.type == Type::kText) {
          model.text = value;
        } else {
          while (!model.children.empty()) Model::Ptr(model.children.back())->Unlink();
          // An empty value leaves the element with no child at all.
          if (!value.empty()) model.Insert(std::make_shared<Model>(Model{Type::kText, {u"", u""}, value}), nullptr);
        }
        return "set text";
      }
      case 9: {
        if (name.Prefix().empty()) return "nothing";
        const auto declaration = u"xmlns:" + std::u16string(name.Prefix());
        // A declaration binds the prefix just as an attribute with it would, so the same rule
        // decides.
        if (Do(model.CanHave(name), [&] { node.SetAttribute(declaration, name.uri); })) model.declared.push_back(name);
        return "declare";
      }
      case 10: {
        // A node without a parent finds no pair here and can't be replaced.
        const auto parent = std::find_if(pairs_.begin(), pairs_.end(),
                                         [&model](const Pair& pair) { return pair.model.get() == model.parent; });
        if (parent == pairs_.end() || target.model == other.model) return "nothing";
        // A copy again, since FollowInsertion may add a pair and invalidate the iterator.
        const Pair place = *parent;
        // CanTake would refuse a second element, but here the old root makes room for the new one.
        const bool replaces_root =
            place.model->type == Type::kDocument && model.type == Type::kElement && other.model->type == Type::kElement;
        XmlNode inserted;
        if (Do(replaces_root || place.model->CanTake(*other.model), [&] { inserted = node.ReplaceWith(other.node); })) {
          // Inserts before the old node while that still marks the place, then takes the old node
          // out.
          FollowInsertion(place, other, target.model, inserted);
          model.Unlink();
        }
        return "replace";
      }
      default: {
        if (model.type == Type::kDocument) return "nothing";
        const bool renames = model.type == Type::kElement && random_() % 2;
        auto copy = model.Copy();
        if (renames) {
          const auto prefix = model.name.Prefix();
          // Clone gets the local name alone, and the prefix is expected to stay.
          copy->name.written = prefix.empty() ? u"c" : prefix == u"p" ? u"p:c" : u"q:c";  // it stays in its namespace
        }
        pairs_.push_back({node.Clone(renames ? u"c" : u""), copy, target.document});
        return "clone";
      }
    }
  }

  // Holds markup, quotes, a character beyond ASCII, white space that a parser would change, and
  // the empty text.
  static constexpr const char16_t* kValues[] = {u"x", u"<&>\"'", u" \u00B5 \r\n\t.", u"]]>", u""};

  std::mt19937 random_;
  std::vector<Pair> pairs_;  // two documents, then the nodes
  int documents_ = 2;
};

TEST(XmlTree, FollowsAModelThroughRandomChanges) {
  for (unsigned seed = 0; seed < 100; ++seed) {
    SCOPED_TRACE(seed);
    Trees(seed).ChangeAndCompare(200);
    // An ASSERT in ChangeAndCompare leaves that function only, so the loop has to stop itself.
    if (HasFatalFailure()) return;
  }
}

TEST(XmlTree, IsReadByManyThreads) {
  auto document = XmlDocument::FromText(u"<a xmlns:p='u'><p:b c='1'>text</p:b><p:b c='2'><d/></p:b></a>");
  const auto expected = document.Xml();
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    // Takes a handle of its own by copy. `expected` can be shared by reference, because the
    // threads are joined before it ends.
    threads.emplace_back([document, &expected] {
      for (int k = 0; k < 200; ++k) {
        EXPECT_EQ(document.Xml(), expected);
        EXPECT_EQ(document.Select(u"//p:b[@c='2']/@c").Text(), u"2");
        EXPECT_EQ(document.Root().FirstChild().Attribute(u"c"), u"1");
        EXPECT_EQ(document.Namespaces().size(), 1u);
      }
    });
  }
  // Drops the handle of this thread, so that those in the threads have to keep the tree alive.
  document = {};
  for (auto& thread : threads) thread.join();
}

TEST(XmlTree, CanBeDeeperThanTheStack) {
  constexpr int kDepth = 200'000;
  std::u16string text;
  for (int i = 0; i < kDepth; ++i) text += u"<a>";
  EXPECT_THROW(XmlDocument::FromText(text), XmlParseError);

  XmlDocument document;
  XmlNode node = document;
  // All elements share the namespace "u", so the outermost declares it for the rest.
  for (int i = 0; i < kDepth; ++i) node = node.AddElement(u"a", u"u");
  XmlSchemas().Validate(document);
  EXPECT_EQ(document.Namespaces().size(), 1u);
  // The outermost element has the declaration and the innermost is "<a/>", together 21 characters.
  // The 199,998 between them take 7 for "<a></a>", which makes 1,400,007.
  EXPECT_EQ(XmlDocument().Append(document.Root()).Xml().size(),
            std::string_view("<a xmlns='u'></a><a/>").size() + (kDepth - 2) * 7);
}

}  // namespace

}  // namespace dtm
