/*
 * Reads schema files into rules and checks documents against them. Add turns a file into a Schema
 * through Reader and keeps it under an address made from the file's name; Examiner then looks up
 * each element's schema by its namespace and the rule by its local name. Attributes are checked
 * one by one, while the content is matched as a pattern by following sets of positions in the list
 * of children. A mismatch raises an error with the line of the element. Completing a document is
 * the same examination, which also writes missing attributes that have a default.
 */
#include "platform/xml/XmlSchemas.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <set>

#include "platform/Text.h"
#include "platform/com/Com.h"
#include "platform/xml/XmlNames.h"
#include "platform/xml/XmlPointers.h"

namespace dtm {

namespace {

// The ordering makes it a key for maps and sets. Attributes without a prefix have an empty
// address, also in the rules.
struct QualifiedName {
  std::u16string uri;
  std::u16string local;

  auto operator<=>(const QualifiedName&) const = default;
};

// What a schema says about an attribute. An attribute that belongs to another schema has its type and values there.
struct AttributeRule {
  std::u16string type;
  std::vector<std::u16string> values;
  std::optional<std::u16string> default_value;
  bool is_required = false;
};

// How the parts of a group follow each other: each in its turn, exactly one of them, or any of
// them in any order and number, even none.
enum class Order { kSequence, kOne, kMany };

// An element, or a group of elements when it has no name, and how often it may occur.
struct Particle {
  QualifiedName name;
  Order order = Order::kSequence;
  std::vector<Particle> parts;
  bool is_optional = false;
  bool is_repeated = false;
};

struct ElementRule {
  Particle content;
  std::map<QualifiedName, AttributeRule> attributes;
  std::u16string type;
  bool may_hold_text = true;
  bool may_hold_elements = true;
  // An open element may carry attributes and children that its rule doesn't name.
  bool is_open = true;
};

bool IsOneOf(std::u16string_view value, std::initializer_list<std::u16string_view> values) {
  return std::find(values.begin(), values.end(), value) != values.end();
}

std::optional<double> ReadNumber(std::string_view text) {
  // std::from_chars takes no plus sign, so "+5" is read as "5". The plus of "+-5" stays, which
  // makes the reading fail instead of giving -5.
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  double value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  const bool is_whole = error == std::errc() && end == text.data() + text.size();
  // The whole text must be used up, so "5 " is no number, and neither are "inf" and "nan", which
  // std::from_chars does read.
  return is_whole && std::isfinite(value) ? std::optional(value) : std::nullopt;
}

// Whether the text has the form of the pattern, in which 0 stands for a digit. The text may go on after the pattern.
bool HasForm(std::string_view text, std::string_view pattern) {
  return text.size() >= pattern.size() && std::equal(pattern.begin(), pattern.end(), text.begin(), [](char p, char c) {
           return p == '0' ? c >= '0' && c <= '9' : p == c;
         });
}

// Tells whether a text is a value of the type. A type that isn't known here, and also an empty
// one, accepts any text.
bool IsValue(std::u16string_view type, std::u16string_view value) {
  static constexpr struct {
    std::u16string_view type;
    double smallest;
    double largest;
  } kIntegers[] = {
      {u"i1", -128, 127},        {u"i2", -32768, 32767},    {u"i4", -2147483648.0, 2147483647.0},
      {u"int", -0x1p63, 0x1p63}, {u"i8", -0x1p63, 0x1p63},  {u"ui1", 0, 255},
      {u"ui2", 0, 65535},        {u"ui4", 0, 4294967295.0}, {u"ui8", 0, 0x1p64},
  };
  const auto text = ToUtf8(value);
  for (const auto& integer : kIntegers) {
    if (type != integer.type) continue;
    const auto number = ReadNumber(text);
    // The sign check refuses other spellings of a number: "1e2" is 100 and within ui1, but the "e"
    // rules it out.
    return number && *number >= integer.smallest && *number <= integer.largest &&
           text.find_first_not_of("+-0123456789") == text.npos;
  }
  if (IsOneOf(type, {u"r4", u"r8", u"float", u"number", u"fixed.14.4"})) return ReadNumber(text).has_value();
  if (type == u"boolean") return text == "0" || text == "1";
  if (type == u"date") return text.size() == 10 && HasForm(text, "0000-00-00");
  // Seconds may have a fraction and a zone may follow, as in "12:30:00.5", since HasForm ignores
  // what comes after the pattern.
  if (type == u"time") return HasForm(text, "00:00:00");
  if (type == u"dateTime")
    return HasForm(text, "0000-00-00") && (text.size() == 10 || HasForm(text, "0000-00-00T00:00:00"));
  if (type == u"char") return value.size() == 1;
  if (type == u"bin.hex") return value.size() % 2 == 0 && text.find_first_not_of("0123456789abcdefABCDEF") == text.npos;
  if (type == u"uuid") {
    Guid guid;
    return FromString(value, guid);
  }
  return true;  // a text of any kind
}

// Thrown when an examination takes more steps than any sensible schema needs.
struct TooLong {};
// Counts for one whole document, not for each element.
constexpr std::size_t kMaxSteps = 5'000'000;

[[noreturn]] void Refuse(const std::u16string& reason, int line, const std::u16string& url = {}) {
  throw XmlParseError({.code = 1, .line = line, .reason = reason, .url = url});
}

}  // namespace

struct XmlSchemas::Schema {
  std::map<std::u16string, ElementRule> elements;
  std::map<std::u16string, AttributeRule> attribute_types;
};

// Reads a schema document.
class XmlSchemas::Reader {
 public:
  // The attribute types are gathered before any element is read, so an element may use one that is
  // declared further down. A missing name raises std::bad_optional_access, which Add turns into an
  // error with the path.
  Reader(const XmlNode& root, std::u16string uri) : root_(root), uri_(std::move(uri)) {
    for (const auto& child : root.Children()) {
      if (child.LocalName() == u"AttributeType")
        attribute_types_[child.Attribute(u"name").value()] = ReadAttributeType(child);
    }
  }

  Schema Read() const {
    Schema schema;
    schema.attribute_types = attribute_types_;
    for (const auto& child : root_.Children()) {
      if (child.LocalName() == u"ElementType") schema.elements[child.Attribute(u"name").value()] = ReadElement(child);
    }
    return schema;
  }

 private:
  // A type's name may carry the prefix of another schema.
  QualifiedName Resolve(const std::u16string& type) const {
    // A name without a colon belongs to this schema. For "fdt:tag" the address comes from what the
    // root of the schema declares for "fdt"; it is empty when there is no such declaration.
    const auto colon = type.find(u':');
    if (colon == type.npos) return {uri_, type};
    const auto* space = FindNamespace(root_.node_, Chars(ToUtf8(type.substr(0, colon))));
    const auto uri = space ? FromUtf8(reinterpret_cast<const char*>(space->href)) : std::u16string();
    return {uri, type.substr(colon + 1)};
  }

  // Serves the elements AttributeType, attribute and datatype alike, and compares local names, so
  // the prefix before "type" doesn't matter.
  static AttributeRule ReadAttributeType(const XmlNode& node) {
    AttributeRule rule;
    for (const auto& attribute : node.Attributes()) {
      const auto name = attribute.LocalName();
      if (name == u"type") rule.type = attribute.Text();
      if (name == u"default") rule.default_value = attribute.Text();
      if (name == u"required") rule.is_required = attribute.Text() == u"yes";
      if (name == u"values") rule.values = SplitWords(attribute.Text());
    }
    return rule;
  }

  static std::vector<std::u16string> SplitWords(const std::u16string& text) {
    constexpr auto kBlanks = u" \t\r\n";
    std::vector<std::u16string> words;
    for (auto start = text.find_first_not_of(kBlanks); start != text.npos;) {
      // The last word has no blank after it and ends with the text. The next search then starts at
      // the end, finds nothing and stops the loop.
      const auto end = std::min(text.find_first_of(kBlanks, start), text.size());
      words.push_back(text.substr(start, end - start));
      start = text.find_first_not_of(kBlanks, end);
    }
    return words;
  }

  ElementRule ReadElement(const XmlNode& node) const {
    ElementRule rule;
    const auto content = node.Attribute(u"content").value_or(u"mixed");
    // Any other content, such as "empty", leaves both flags false.
    rule.may_hold_text = content == u"mixed" || content == u"textOnly";
    rule.may_hold_elements = content == u"mixed" || content == u"eltOnly";
    rule.is_open = node.Attribute(u"model").value_or(u"open") == u"open";
    // Mixed content lets the children come in any order unless the element states an order itself.
    rule.content = ReadGroup(node, content == u"mixed" ? Order::kMany : Order::kSequence);
    for (const auto& attribute : node.Attributes()) {
      if (attribute.LocalName() == u"type") rule.type = attribute.Text();
    }

    // A copy, so types declared inside this element may replace shared ones without touching other
    // elements. The children are read in one pass: a local type must stand before the attribute
    // that uses it.
    auto local_types = attribute_types_;
    for (const auto& child : node.Children()) {
      const auto kind = child.LocalName();
      if (kind == u"AttributeType") local_types[child.Attribute(u"name").value()] = ReadAttributeType(child);
      // Comes after the loop above and therefore wins over a type given as an attribute.
      if (kind == u"datatype") rule.type = ReadAttributeType(child).type;
      if (kind == u"attribute") {
        const auto type = child.Attribute(u"type").value();
        const bool is_foreign = type.find(u':') != type.npos;
        const auto known = local_types.find(type);
        // A type from another schema isn't found here and leaves an empty rule, which TypeOf later
        // replaces with the type in that schema.
        auto attribute = known == local_types.end() ? AttributeRule() : known->second;
        // Only the default and the requirement are taken from here. The "type" of this node names
        // an attribute type and is no data type.
        const auto here = ReadAttributeType(child);
        if (here.default_value) attribute.default_value = here.default_value;
        attribute.is_required = attribute.is_required || here.is_required;
        rule.attributes[is_foreign ? Resolve(type) : QualifiedName{{}, type}] = std::move(attribute);
      }
    }
    return rule;
  }

  Particle ReadGroup(const XmlNode& node, Order order) const {
    Particle group;
    const auto text = node.Attribute(u"order");
    // Any other text for the order counts as a sequence.
    group.order = !text ? order : *text == u"one" ? Order::kOne : *text == u"many" ? Order::kMany : Order::kSequence;
    for (const auto& child : node.Children()) {
      const auto kind = child.LocalName();
      if (kind != u"element" && kind != u"group") continue;
      auto part = kind == u"group" ? ReadGroup(child, Order::kSequence)
                                   : Particle{Resolve(child.Attribute(u"type").value()), {}, {}};
      // A missing attribute equals neither text, so without them the part must occur exactly once.
      part.is_optional = child.Attribute(u"minOccurs") == u"0";
      part.is_repeated = child.Attribute(u"maxOccurs") == u"*";
      group.parts.push_back(std::move(part));
    }
    return group;
  }

  XmlNode root_;
  std::u16string uri_;
  std::map<std::u16string, AttributeRule> attribute_types_;
};

// Checks a document against the schemas.
class XmlSchemas::Examiner {
 public:
  // Serves one examination, because the steps add up over the life of the object.
  Examiner(const XmlSchemas& schemas, bool completes) : schemas_(schemas), completes_(completes) {}

  // Returns false when the examination was given up.
  bool Examine(const XmlDocument& document) try {
    ExamineElements(document);
    return true;
  } catch (const TooLong&) {
    return false;
  }

 private:
  using Positions = std::set<std::size_t>;

  void ExamineElements(const XmlDocument& document) {
    for (const auto& element : document.SelectAll(u"//*")) {
      const auto schema = schemas_.schemas_.find(element.NamespaceUri());
      // An element without a schema is passed over, but not what is inside it: the query lists its
      // descendants as well.
      if (schema == schemas_.schemas_.end()) continue;
      const auto rule = schema->second->elements.find(element.LocalName());
      if (rule == schema->second->elements.end()) Refuse(element, u"The element is not declared");
      ExamineAttributes(element, rule->second);
      ExamineContent(element, rule->second);
    }
  }

  [[noreturn]] static void Refuse(const XmlNode& element, const std::u16string& reason) {
    dtm::Refuse(reason + u": " + element.Name(), static_cast<int>(xmlGetLineNo(element.node_)));
  }

  // Checks the attributes that are there first, then goes through the rules for those that are
  // missing.
  void ExamineAttributes(XmlNode element, const ElementRule& rule) const {
    std::set<QualifiedName> present;
    for (const auto& attribute : element.Attributes()) {
      const QualifiedName name{attribute.NamespaceUri(), attribute.LocalName()};
      present.insert(name);
      const auto known = rule.attributes.find(name);
      if (known == rule.attributes.end()) {
        if (!rule.is_open) Refuse(element, u"The attribute " + attribute.Name() + u" is not declared");
        continue;
      }
      const auto value = attribute.Text();
      const auto& [type, values, default_value, is_required] = TypeOf(name, known->second);
      const bool is_listed = values.empty() || std::find(values.begin(), values.end(), value) != values.end();
      if (!is_listed || !IsValue(type, value)) {
        Refuse(element, u"The attribute " + attribute.Name() + u" can't be " + value);
      }
    }
    for (const auto& [name, attribute] : rule.attributes) {
      if (present.contains(name)) continue;
      const auto& type = TypeOf(name, attribute);
      // The default given where the element uses the attribute comes before the default of its
      // type.
      const auto& value = attribute.default_value ? attribute.default_value : type.default_value;
      if (value) {
        const auto written_name = completes_ ? WrittenName(element, name) : std::u16string();
        // Where no prefix can express the namespace, the attribute is left out without an error.
        // An attribute with a default never counts as missing, even if it is required.
        if (!written_name.empty()) element.SetAttribute(written_name, *value);
      } else if (attribute.is_required || type.is_required) {
        Refuse(element, u"The attribute " + name.local + u" is missing");
      }
    }
  }

  const AttributeRule& TypeOf(const QualifiedName& name, const AttributeRule& rule) const {
    const auto schema = schemas_.schemas_.find(name.uri);
    // Attributes without a prefix end here with their own rule, since every schema's address
    // begins with "x-schema:".
    if (schema == schemas_.schemas_.end()) return rule;
    const auto type = schema->second->attribute_types.find(name.local);
    return type == schema->second->attribute_types.end() ? rule : type->second;
  }

  // How the attribute would be written at the element; empty where no prefix stands for its namespace.
  static std::u16string WrittenName(const XmlNode& element, const QualifiedName& name) {
    if (name.uri.empty()) return name.local;
    const auto uri = ToUtf8(name.uri);
    for (const xmlNode* node = element.node_; node->type == XML_ELEMENT_NODE; node = node->parent) {
      for (const xmlNs* declared = node->nsDef; declared; declared = declared->next) {
        // A prefix found further out may mean something else at the element, because a nearer
        // declaration can hide it. So it is looked up again from the element. A default namespace
        // is skipped, as it doesn't apply to attributes.
        const xmlNs* meant = declared->prefix ? FindNamespace(element.node_, declared->prefix) : nullptr;
        if (meant && xmlStrEqual(meant->href, Chars(uri))) return FromChars(declared->prefix) + u":" + name.local;
      }
    }
    return {};
  }

  void ExamineContent(const XmlNode& element, const ElementRule& rule) {
    std::vector<QualifiedName> children;
    for (const auto& child : element.Children()) {
      const QualifiedName name{child.NamespaceUri(), child.LocalName()};
      if (child.GetType() == XmlNode::Type::kText && !rule.may_hold_text)
        Refuse(element, u"There can be no text in the element");
      // In an open element, children that the rule doesn't name are left out of the list and so
      // can't disturb the match. In a closed one they stay in and make it fail.
      if (child.IsElement() && (!rule.is_open || IsNamed(rule.content, name))) children.push_back(name);
    }
    if (!rule.may_hold_elements && !children.empty()) Refuse(element, u"There can be no elements in the element");
    // The content fits when one way through the pattern ends behind the last child: with three
    // children, 3 must be among the ends.
    if (!Match(rule.content, children, {0}).contains(children.size()))
      Refuse(element, u"The content does not fit the element");
    if (!rule.type.empty() && !IsValue(rule.type, element.Text()))
      Refuse(element, u"The text does not fit the element");
  }

  // Groups have an empty name, which equals no element, so the search goes down through their
  // parts.
  static bool IsNamed(const Particle& particle, const QualifiedName& name) {
    return particle.name == name || std::any_of(particle.parts.begin(), particle.parts.end(),
                                                [&](const Particle& part) { return IsNamed(part, name); });
  }

  // The positions where the particle can end when it begins at one of `starts`.
  Positions Match(const Particle& particle, const std::vector<QualifiedName>& children, const Positions& starts) {
    Positions ends = particle.is_optional ? starts : Positions();
    Positions next = starts;
    do {
      next = MatchOnce(particle, children, next);
      // Only new positions go into the next round. Without this, a repeated group that can match
      // nothing would loop forever.
      std::erase_if(next, [&ends](std::size_t end) { return ends.contains(end); });
      ends.insert(next.begin(), next.end());
    } while (particle.is_repeated && !next.empty());
    return ends;
  }

  Positions MatchOnce(const Particle& particle, const std::vector<QualifiedName>& children, Positions starts) {
    // The extra 1 makes calls without any start count too.
    steps_ += 1 + starts.size();
    if (steps_ > kMaxSteps) throw TooLong();
    Positions ends;
    // A single element moves each start on by one, where the child there has the right name.
    if (!particle.name.local.empty()) {
      for (const auto start : starts) {
        if (start < children.size() && children[start] == particle.name) ends.insert(start + 1);
      }
      return ends;
    }
    if (particle.order == Order::kSequence) {
      // The ends of one part are the starts of the next. Once a part fits nowhere, the set is
      // empty and usually stays so.
      for (const auto& part : particle.parts) starts = Match(part, children, starts);
      return starts;
    }
    // A group of many may take nothing, and a choice without parts has nothing to take, so both
    // can end where they start.
    if (particle.order == Order::kMany || particle.parts.empty()) ends = starts;
    for (Positions next = starts; !next.empty();) {
      Positions reached;
      // All parts are tried from the same starts. With the parts a and b and the children b, a,
      // the first round reaches 1 and the second reaches 2; a choice stops after the first.
      for (const auto& part : particle.parts) reached.merge(Match(part, children, next));
      std::erase_if(reached, [&ends](std::size_t end) { return ends.contains(end); });
      ends.insert(reached.begin(), reached.end());
      next = particle.order == Order::kMany ? reached : Positions();
    }
    return ends;
  }

  const XmlSchemas& schemas_;
  bool completes_;  // adds the attributes that have a default
  std::size_t steps_ = 0;
};

// The folder plays no part in the address: "tags.xml" becomes "x-schema:tags.xml" wherever it
// lies. A second file of that name returns false before it is read.
bool XmlSchemas::Add(const std::filesystem::path& path) {
  const auto uri = u"x-schema:" + path.filename().u16string();
  if (schemas_.contains(uri)) return false;
  const auto document = XmlDocument::FromFile(path);
  if (document.Root().LocalName() != u"Schema") Refuse(u"The file is no schema", 1, path.u16string());
  try {
    // The schema is read completely before it is stored, so a faulty file leaves the collection as
    // it was.
    schemas_.emplace(uri, std::make_shared<const Schema>(Reader(document.Root(), uri).Read()));
  } catch (const std::bad_optional_access&) {
    Refuse(u"A declaration in the schema has no name or type", 0, path.u16string());
  }
  return true;
}

void XmlSchemas::Validate(const XmlDocument& document) const { Examiner(*this, false).Examine(document); }

// Defaults are written while the elements are examined, so the document may already hold some of
// them when this returns false or raises an error.
bool XmlSchemas::Complete(XmlDocument& document) const { return Examiner(*this, true).Examine(document); }

}  // namespace dtm
