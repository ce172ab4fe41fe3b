/*
 * Runs queries on a tree by translating them into XPath and giving them to the XML library. A
 * query is rewritten in one pass from left to right, compiled, and kept under its text for the
 * next call. Prefixes are registered before compiling, because the translation depends on which of
 * them are declared. Context and compiled queries belong to one thread, so they need no lock.
 */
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

// Bytes above 0x7F count as letters, which keeps the UTF-8 bytes of one character together.
bool IsNameStart(char c) { return std::isalpha(static_cast<unsigned char>(c)) || c == '_' || (c & 0x80) != 0; }
bool IsNamePart(char c) {
  return IsNameStart(c) || std::isdigit(static_cast<unsigned char>(c)) || c == '-' || c == '.';
}

// Translates a query into XPath, which knows names only by namespace and counts positions from 1.
class QueryTranslator {
 public:
  QueryTranslator(const std::string& query, std::span<const XmlPrefix> prefixes) : query_(query), prefixes_(prefixes) {}

  std::string Translate() {
    while (next_ < query_.size()) {
      const char c = query_[next_];
      if (c == '\'' || c == '"') {
        CopyText(c);
      } else if (IsNameStart(c)) {
        TranslateName();
      } else if (c == '[' && next_ + 1 < query_.size() && std::isdigit(static_cast<unsigned char>(query_[next_ + 1]))) {
        TranslatePosition();
      } else {
        CopySign(c);
      }
    }
    return std::move(result_);
  }

 private:
  void CopyText(char quote) {
    // A text without a closing quote runs to the end of the query, and the library then judges it.
    const auto end = std::min(query_.find(quote, next_ + 1), query_.size() - 1) + 1;
    result_ += query_.substr(next_, end - next_);
    next_ = end;
    follows_operand_ = true;
  }

  // Without a declared prefix, a name is compared as it is written: "fdt:tag" becomes
  // "*[name()='fdt:tag']". So "tag" also finds elements in a default namespace, which a plain
  // XPath name would miss. Functions, operators and names with a declared prefix stay as they are.
  void TranslateName() {
    const auto name = query_.substr(next_, FindEndOfName() - next_);
    next_ += name.size();
    const bool is_function = next_ < query_.size() && query_[next_] == '(';
    // In "[and and or]" only the middle word follows an operand, so the outer two are names.
    const bool is_operator = follows_operand_ && (name == "and" || name == "or");
    result_ += is_function || is_operator || IsDeclared(name) ? name : "*[name()='" + name + "']";
    follows_operand_ = !is_function && !is_operator;
  }

  std::size_t FindEndOfName() const {
    const auto begins_name = [this](std::size_t i) { return i < query_.size() && IsNameStart(query_[i]); };
    auto end = next_;
    while (end < query_.size() && (IsNamePart(query_[end]) || (query_[end] == ':' && begins_name(end + 1)))) ++end;
    return end;
  }

  bool IsDeclared(const std::string& name) const {
    const auto colon = name.find(':');
    return colon != name.npos && std::ranges::any_of(prefixes_, [&](const XmlPrefix& prefix) {
             return ToUtf8(prefix.first) == name.substr(0, colon);
           });
  }

  // Translates a position, up to its closing bracket.
  void TranslatePosition() {
    // The closing bracket is left for CopySign: "[0]" gives "[1" here.
    const auto end = std::min(query_.find(']', next_), query_.size());
    result_ += "[" + std::to_string(std::stoul(query_.substr(next_ + 1, end - next_ - 1)) + 1);
    next_ = end;
    follows_operand_ = true;
  }

  void CopySign(char c) {
    result_ += c;
    // A space keeps the state, so a word after "] " still counts as following an operand.
    if (c != ' ') follows_operand_ = c == ']' || c == ')' || c == '*' || c == '.';
    ++next_;
  }

  // Refers to the caller's text, which must outlive the translator.
  const std::string& query_;
  const std::span<const XmlPrefix> prefixes_;
  std::size_t next_ = 0;
  bool follows_operand_ = false;  // where a word can only be an operator
  std::string result_;
};

// Evaluates the queries of one thread.
class Evaluator {
 public:
  Evaluator() : context_(xmlXPathNewContext(nullptr)) {
    if (!context_) throw std::bad_alloc();
    context_->error = [](void*, xmlError*) {};  // an exception tells the error, not the screen
  }

  ResultPtr Evaluate(std::u16string_view query, xmlNode* node, std::span<const XmlPrefix> prefixes) {
    Declare(prefixes);
    // The map in expressions_ owns the expression, so it must not be freed here.
    xmlXPathCompExpr* expression = Compile(query);
    if (!expression) return nullptr;
    context_->doc = node->doc;
    context_->node = node;
    return ResultPtr(xmlXPathCompiledEval(expression, context_.get()));
  }

 private:
  void Declare(std::span<const XmlPrefix> prefixes) {
    if (std::ranges::equal(prefixes, prefixes_)) return;
    // Without this, prefixes of an earlier query would stay known.
    xmlXPathRegisteredNsCleanup(context_.get());
    prefixes_.assign(prefixes.begin(), prefixes.end());
    for (const auto& [prefix, uri] : prefixes_) {
      xmlXPathRegisterNs(context_.get(), Chars(ToUtf8(prefix)), Chars(ToUtf8(uri)));
    }
  }

  // The translation depends on the declared prefixes, so they join the key of a query with a
  // colon: "fdt:a" is kept as "fdt:a\nfdt". Their addresses are left out, because the library
  // looks these up when it evaluates.
  xmlXPathCompExpr* Compile(std::u16string_view query) {
    std::u16string key(query);
    if (query.find(u':') != query.npos) {
      for (const auto& prefix : prefixes_) key += u'\n' + prefix.first;
    }
    auto& expression = expressions_[key];
    // A query that failed to compile leaves a null entry and is tried again next time.
    if (!expression) {
      const auto text = ToUtf8(query);
      expression.reset(xmlXPathCtxtCompile(context_.get(), Chars(QueryTranslator(text, prefixes_).Translate())));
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
  // A valid XPath that yields a number or a text, such as a count, is refused too.
  if (!found || found->type != XPATH_NODESET) {
    throw ComError(E_INVALIDARG, {.description = u"Not a query: " + std::u16string(query)});
  }
  const xmlNodeSet* nodes = found->nodesetval;
  if (!nodes) return {};
  // The pointers are copied out before the result is freed; the nodes themselves still belong to
  // their document.
  return {nodes->nodeTab, nodes->nodeTab + nodes->nodeNr};
}

}  // namespace dtm
