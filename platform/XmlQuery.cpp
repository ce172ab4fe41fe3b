/*
 * Turns a query into a compiled libxml2 XPath expression and keeps it for the thread. Translate
 * rewrites the text in one pass from left to right, and CompileQuery compiles the result and
 * caches it, so a repeated query costs only a lookup. The cache owns the expressions; callers get
 * a plain pointer that stays valid until their thread ends.
 */
#include "platform/XmlQuery.h"

#include <algorithm>
#include <libxml/xpath.h>
#include <memory>
#include <string>
#include <unordered_map>

#include "platform/Text.h"

namespace {

struct FreeExpression {
  void operator()(xmlXPathCompExpr* expression) const { xmlXPathFreeCompExpr(expression); }
};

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
    // Literals are copied unchanged. Without a closing quote the rest of the text is taken, and
    // the XPath compiler refuses it.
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
      // After an operand, as in @id='2' and @tag, the word is an operator; in //and it is an
      // element's name.
      const bool is_operator = follows_operand && (name == "and" || name == "or");
      if (is_function || is_operator || is_declared(name)) {
        result += name;
      } else {
        // name() is the name as written, prefix included, so @id becomes @*[name()='id'] and
        // f:Unit becomes *[name()='f:Unit'].
        result += "*[name()='" + name + "']";
      }
      follows_operand = !is_function && !is_operator;
      i = end;
    } else if (c == '[' && i + 1 < query.size() && std::isdigit(static_cast<unsigned char>(query[i + 1]))) {
      const auto end = std::min(query.find(']', i), query.size());
      // [0] becomes [1]; the closing bracket is left for the next round.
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

}  // namespace

xmlXPathCompExpr* CompileQuery(std::u16string_view query, std::span<const XmlPrefix> prefixes) {
  thread_local std::unordered_map<std::string, std::unique_ptr<xmlXPathCompExpr, FreeExpression>> known;
  std::string key = ToUtf8(query);
  // Prefixes alone are enough for the key: the namespaces aren't used here, so they don't change
  // the compiled form.
  for (const auto& prefix : prefixes) key += '\n' + ToUtf8(prefix.first);

  auto& expression = known[key];
  // A failed compilation leaves a null entry, so the same text is compiled again and raises again
  // next time.
  if (!expression) {
    const auto translated = Translate(ToUtf8(query), prefixes);
    const std::unique_ptr<xmlXPathContext, decltype(&xmlXPathFreeContext)> context(xmlXPathNewContext(nullptr),
                                                                                   xmlXPathFreeContext);
    if (!context) throw std::bad_alloc();
    context->error = [](void*, xmlError*) {};  // told by the exception below, not on the screen
    expression.reset(xmlXPathCtxtCompile(context.get(), reinterpret_cast<const xmlChar*>(translated.c_str())));
  }
  if (!expression) throw std::invalid_argument("Not a query: " + ToUtf8(query));
  return expression.get();
}
