#include "platform/xml/XmlQuery.h"

#include <algorithm>
#include <cctype>
#include <libxml/xpath.h>
#include <libxml/xpathInternals.h>
#include <memory>
#include <string>
#include <unordered_map>

#include "platform/Text.h"
#include "platform/com/ComError.h"
#include "platform/xml/XmlPointers.h"

namespace dtm {

namespace {

using ContextPtr = XmlPointer<xmlXPathContext, xmlXPathFreeContext>;
using ExpressionPtr = XmlPointer<xmlXPathCompExpr, xmlXPathFreeCompExpr>;
using ResultPtr = XmlPointer<xmlXPathObject, xmlXPathFreeObject>;

bool IsNameStart(char c) { return std::isalpha(static_cast<unsigned char>(c)) || c == '_' || (c & 0x80) != 0; }
bool IsNamePart(char c) {
  return IsNameStart(c) || std::isdigit(static_cast<unsigned char>(c)) || c == '-' || c == '.';
}

// Writes a query in the terms of XPath, which knows names only by namespace and counts positions from 1.
std::string Translate(const std::string& query, std::span<const XmlPrefix> prefixes) {
  const auto is_declared = [prefixes](const std::string& name) {
    const auto colon = name.find(':');
    return colon != name.npos && std::any_of(prefixes.begin(), prefixes.end(), [&](const XmlPrefix& prefix) {
             return ToUtf8(prefix.first) == name.substr(0, colon);
           });
  };

  std::string result;
  bool follows_operand = false;  // where a word can only be an operator
  for (std::size_t i = 0; i < query.size();) {
    const char c = query[i];
    if (c == '\'' || c == '"') {
      const auto end = std::min(query.find(c, i + 1), query.size() - 1);
      result += query.substr(i, end + 1 - i);
      i = end + 1;
      follows_operand = true;
    } else if (IsNameStart(c)) {
      std::size_t end = i;
      while (end < query.size() &&
             (IsNamePart(query[end]) || (query[end] == ':' && end + 1 < query.size() && IsNameStart(query[end + 1])))) {
        ++end;
      }
      const auto name = query.substr(i, end - i);
      const bool is_function = end < query.size() && query[end] == '(';
      const bool is_operator = follows_operand && (name == "and" || name == "or");
      if (is_function || is_operator || is_declared(name)) {
        result += name;
      } else {
        result += "*[name()='" + name + "']";
      }
      follows_operand = !is_function && !is_operator;
      i = end;
    } else if (c == '[' && i + 1 < query.size() && std::isdigit(static_cast<unsigned char>(query[i + 1]))) {
      const auto end = std::min(query.find(']', i), query.size());
      result += "[" + std::to_string(std::stoul(query.substr(i + 1, end - i - 1)) + 1);
      follows_operand = true;
      i = end;
    } else {
      result += c;
      if (c != ' ') follows_operand = c == ']' || c == ')' || c == '*' || c == '.';
      ++i;
    }
  }
  return result;
}

// Evaluates the queries of one thread.
class Evaluator {
 public:
  Evaluator() : context_(xmlXPathNewContext(nullptr)) {
    if (!context_) throw std::bad_alloc();
    context_->error = [](void*, xmlError*) {};  // told by an exception, not on the screen
  }

  ResultPtr Evaluate(std::u16string_view query, xmlNode* node, std::span<const XmlPrefix> prefixes) {
    Declare(prefixes);
    xmlXPathCompExpr* expression = Compile(query);
    if (!expression) return nullptr;
    context_->doc = node->doc;
    context_->node = node;
    return ResultPtr(xmlXPathCompiledEval(expression, context_.get()));
  }

 private:
  void Declare(std::span<const XmlPrefix> prefixes) {
    if (std::ranges::equal(prefixes, prefixes_)) return;
    xmlXPathRegisteredNsCleanup(context_.get());
    prefixes_.assign(prefixes.begin(), prefixes.end());
    for (const auto& [prefix, uri] : prefixes_) {
      xmlXPathRegisterNs(context_.get(), Chars(ToUtf8(prefix)), Chars(ToUtf8(uri)));
    }
  }

  xmlXPathCompExpr* Compile(std::u16string_view query) {
    std::u16string key(query);
    if (query.find(u':') != query.npos) {
      for (const auto& prefix : prefixes_) key += u'\n' + prefix.first;
    }
    auto& expression = expressions_[key];
    if (!expression) {
      expression.reset(xmlXPathCtxtCompile(context_.get(), Chars(Translate(ToUtf8(query), prefixes_))));
    }
    return expression.get();
  }

  ContextPtr context_;
  std::vector<XmlPrefix> prefixes_;
  std::unordered_map<std::u16string, ExpressionPtr> expressions_;
};

}  // namespace

std::vector<xmlNode*> RunQuery(std::u16string_view query, xmlNode* node, std::span<const XmlPrefix> prefixes) {
  thread_local Evaluator evaluator;
  const auto found = evaluator.Evaluate(query, node, prefixes);
  if (!found || found->type != XPATH_NODESET) {
    throw ComError(E_INVALIDARG, {.description = u"Not a query: " + std::u16string(query)});
  }
  const xmlNodeSet* nodes = found->nodesetval;
  if (!nodes) return {};
  return {nodes->nodeTab, nodes->nodeTab + nodes->nodeNr};
}

}  // namespace dtm
