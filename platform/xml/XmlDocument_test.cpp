/*
 * Exercises reading, querying, changing and writing XML through XmlNode and XmlDocument. A test
 * gets its tree from FromText or FromFile, or builds it with CreateElement and Append, and often
 * compares the written form with an exact string. That form proves structure, namespaces and
 * escaping at once, so a change in attribute order, quoting or the placing of declarations also
 * breaks tests about other things. Refusals come in two kinds: XmlParseError for input that can't
 * be read, ComError for a change or query that can't be done. The tests share no state; documents
 * and temporary folders are local to each.
 */
#include "platform/xml/XmlDocument.h"

#include <functional>
#include <gmock/gmock.h>
#include <random>

#include "platform/TemporaryFolder.h"
#include "platform/Text.h"
#include "platform/com/ComError.h"
#include "platform/xml/XmlSchemas.h"

namespace dtm {

namespace {

using testing::HasSubstr;

// UTF-8 lets the expected values be plain char literals and keeps failure messages readable.
std::string Xml(const XmlNode& node) { return ToUtf8(node.Xml()); }

TEST(XmlDocument, TellsWhereATextIsBroken) {
  // Positions count characters over the whole text, line ends included, while `source_text` holds
  // just the line. In `<ü>\r\n<b x=1/></ü>` the first line takes 3 characters, its line end 2 and
  // `<b x=` 5, so the unquoted value is at position 10. A mismatched end tag is reported behind
  // the tag: 13 in the second case.
  const struct {
    const char16_t* text;
    int line;
    int position;
    const char16_t* source_text;
  } kCases[] = {
      {u"", 1, 0, u""},
      {u"<a>\n  <b></a>", 2, 13, u"  <b></a>"},
      {u"<a/>\n<b/>", 2, 5, u"<b/>"},
      {u"<ü>\r\n<b x=1/></ü>", 2, 10, u"<b x=1/></ü>"},
      {u"<p:a/>", 1, 4, u"<p:a/>"},
      {u"<a>\x01</a>", 1, 3, u"<a>\x01</a>"},
  };
  for (const auto& broken : kCases) {
    try {
      XmlDocument::FromText(broken.text);
      // Reached when the text was accepted. It records the failure without leaving the loop, so
      // the other cases still run.
      ADD_FAILURE() << ToUtf8(broken.text);
    } catch (const XmlParseError& error) {
      EXPECT_EQ(error.Where().line, broken.line) << ToUtf8(broken.text);
      EXPECT_EQ(error.Where().position, broken.position) << ToUtf8(broken.text);
      EXPECT_EQ(error.Where().source_text, broken.source_text) << ToUtf8(broken.text);
      // The code and the reason are checked just for being there, so their exact values and
      // wording are free to change.
      EXPECT_NE(error.Where().code, 0) << ToUtf8(broken.text);
      EXPECT_FALSE(error.Where().reason.empty()) << ToUtf8(broken.text);
    }
  }
}

// The declared encodings contradict the UTF-16 text or don't exist, and must change nothing. White
// space goes where it stands between elements, but in `one <b/> two` it belongs to text and stays.
// Namespace names with blanks or escaped characters must come through unaltered, as must
// `xmlns=''`, which takes an element out of the default namespace.
TEST(XmlDocument, ReadsWhatOthersWrite) {
  const struct {
    const char16_t* text;
    const char* read;
  } kCases[] = {
      {u"\xFEFF<?xml version='1.0' encoding='UTF-16'?><a b='\u20AC'/>", "<a b=\"\u20AC\"/>"},
      {u"<?xml version='1.0' encoding='windows-1252'?><a b='\u00FC'/>", "<a b=\"\u00FC\"/>"},
      {u"<?xml version='1.0' encoding='no-such-code'?><a b='\u00FC'/>", "<a b=\"\u00FC\"/>"},
      {u"<a>\r\n\t<!-- c -->\r\n <b/>\r\n</a>\r\n", "<a><!-- c --><b/></a>"},
      {u"<a>one <b/> two</a>", "<a>one <b/> two</a>"},
      {u"<a xmlns='x-schema:Two Words.xml'/>", "<a xmlns=\"x-schema:Two Words.xml\"/>"},
      {u"<a xmlns='&lt;x&quot;&amp;y'/>", "<a xmlns=\"&lt;x&quot;&amp;y\"/>"},
      {u"<p:a xmlns:p='u' xmlns='d'><b xmlns=''><?do it?></b></p:a>",
       "<p:a xmlns:p=\"u\" xmlns=\"d\"><b xmlns=\"\"><?do it?></b></p:a>"},
  };
  for (const auto& text : kCases) EXPECT_EQ(Xml(XmlDocument::FromText(text.text)), text.read);
}

TEST(XmlDocument, ReadsAFileInItsOwnEncoding) {
  const TemporaryFolder folder;
  // The single byte FC is `ü` in ISO-8859-1 but not valid UTF-8, so the value below comes out
  // right only if the declared encoding is used.
  const auto file = folder.Write("latin.xml", "<?xml version='1.0' encoding='ISO-8859-1'?><a b='\xFC'/>");
  EXPECT_EQ(XmlDocument::FromFile(file).Root().Attribute(u"b"), u"\u00FC");

  const auto broken = folder.Write("broken.xml", "<a>");
  // Three ways to fail: a file with broken content, a file that doesn't exist, and a folder in
  // place of a file. All must surface as XmlParseError with the path as it was passed in.
  for (const auto& path : {broken, folder.Path() / "missing.xml", folder.Path()}) {
    try {
      XmlDocument::FromFile(path);
      ADD_FAILURE() << path;
    } catch (const XmlParseError& error) {
      EXPECT_EQ(error.Where().url, path.u16string());
    }
  }
}

TEST(XmlDocument, KnowsItsOwnEntitiesAndPartsInItsFolder) {
  const TemporaryFolder folder;
  // The part begins with a byte order mark and its own XML declaration, neither of which may end
  // up in the tree. It also uses `&own;`, which just the including file declares, both as text and
  // in an attribute.
  folder.Write("part.xml", "\xEF\xBB\xBF<?xml version='1.0' encoding='UTF-8'?><b>&own;</b><b c='&own;'/>");
  // The document type is left open here; each use closes it with `]>`, after adding further
  // entities if needed.
  const std::string type = "<!DOCTYPE a [<!ENTITY own 'x &amp; y'><!ENTITY part SYSTEM '.\\part.xml'>";
  const auto file = folder.Write("whole.xml", type + "]><a>&part;</a>");
  EXPECT_EQ(ToUtf8(XmlDocument::FromFile(file, nullptr, XmlParts::kOfOwnFolder).Xml()),
            "<a><b>x &amp; y</b><b c=\"x &amp; y\"/></a>");
  // The same file is refused with the default XmlParts::kNone, so including parts must be asked
  // for.
  EXPECT_THROW(XmlDocument::FromFile(file), XmlParseError);
  folder.Write("below/whole.xml", type + "<!ENTITY above SYSTEM '../part.xml'>]><a>&above;</a>");
  // A part of the same name in the own folder. If `../part.xml` were cut down to its file name,
  // this empty part would be found and the refusal expected below could fail to come.
  folder.Write("below/part.xml", "");
  EXPECT_THROW(XmlDocument::FromFile(folder.Path() / "below/whole.xml", nullptr, XmlParts::kOfOwnFolder),
               XmlParseError);
  // Entities declared inside the text work without any file. Their content is parsed as markup at
  // each use, and the document type is not written back.
  EXPECT_EQ(
      ToUtf8(XmlDocument::FromText(u"<!DOCTYPE a [<!ELEMENT a ANY><!ENTITY own '<b/>'>]><a>&own;&own;</a>").Xml()),
      "<a><b/><b/></a>");
}

// Through a document type, a text could name files to read, or grow to gigabytes.
TEST(XmlDocument, TakesNothingFromOutsideAndDoesNotGrow) {
  const TemporaryFolder folder;
  const auto dtd = folder.Write("outer.dtd", "<!ENTITY e 'secret'>").u16string();
  // Each entity holds ten references to the one before it. `e0` has 10 characters, `e1` 100, and
  // `e9` would have 10 to the power of 10. The reader has to give up before it expands that much,
  // in element content and in an attribute value.
  std::u16string laughs = u"<!DOCTYPE a [<!ENTITY e0 'eeeeeeeeee'>";
  for (char16_t i = u'1'; i <= u'9'; ++i) {
    laughs += std::u16string(u"<!ENTITY e") + i + u" '";
    // Subtracting from a char16_t gives an int, and the cast makes it a character again; otherwise
    // `+` would not append a digit.
    for (int k = 0; k < 10; ++k) laughs += std::u16string(u"&e") + static_cast<char16_t>(i - 1) + u";";
    laughs += u"'>";
  }
  // Growth without any entity: a default value of 1,048,576 characters for an attribute that
  // 10,000 elements leave out, so about 10 to the power of 10 characters if each got its own copy.
  std::u16string defaults = u"<!DOCTYPE a [<!ATTLIST b c CDATA '" + std::u16string(1 << 20, u'x') + u"'>]><a>";
  for (int i = 0; i < 10000; ++i) defaults += u"<b/>";
  const std::u16string texts[] = {
      u"<!DOCTYPE a SYSTEM '" + dtd + u"'><a>&e;</a>",
      u"<!DOCTYPE a [<!ENTITY e SYSTEM '" + dtd + u"'>]><a>&e;</a>",
      u"<!DOCTYPE a [<!ENTITY % p SYSTEM '" + dtd + u"'> %p;]><a>&e;</a>",
      laughs + u"]><a>&e9;</a>",
      laughs + u"]><a b='&e9;'/>",
      defaults + u"</a>",
  };
  for (const auto& text : texts) {
    try {
      XmlDocument::FromText(text);
      // Cut to 100 characters because one of the texts is over a megabyte long.
      ADD_FAILURE() << ToUtf8(text.substr(0, 100));
    } catch (const XmlParseError& error) {
      EXPECT_EQ(error.Where().line, 1);
    }
  }
}

TEST(XmlDocument, FindsNamesAsTheyAreWrittenAndDeclaredPrefixesByNamespace) {
  auto document = XmlDocument::FromText(
      u"<FDT xmlns='x-schema:A.xml' xmlns:f='x-schema:F.xml' xmlns:q='x-schema:Q.xml'>"
      u"  <Item id='1' f:tag='t1'><Sub id='1a'/><f:Sub id='1b' q:x='1'/></Item>"
      u"  <Item id='2' kind='x'><Item id='2a'><Sub id='2b'/></Item></Item>"
      u"  <f:Item id='3' kind='x' or='y'><and id='3a'/></f:Item>"
      u"</FDT>");
  // The document binds `f` to the namespace that is called `fdt` here. `//fdt:Item` therefore
  // matches by namespace, while `//f:Item` finds the same element by its written name. Nothing
  // sets `q`, so it too matches as written.
  const XmlPrefix prefixes[] = {{u"fdt", u"x-schema:F.xml"}, {u"a", u"x-schema:A.xml"}};
  document.SetSelectionNamespaces(prefixes);

  // Expected ids are in document order, also for unions, whatever the order of the paths. Some
  // rows use `and` and `or` as names, which must not be taken for operators, and one has a path
  // inside a quoted value, which must stay a plain string.
  const struct {
    const char16_t* query;
    const char16_t* ids;
  } kCases[] = {
      {u"//Item", u"1 2 2a "},
      {u"/FDT/Item", u"1 2 "},
      {u"./FDT/*", u"1 2 3 "},
      {u"FDT/Item", u"1 2 "},
      {u"*/Item[@id='2']", u"2 "},
      {u"//a:Item", u"1 2 2a "},
      {u"//fdt:Item", u"3 "},
      {u"//f:Item", u"3 "},
      {u"//q:Item", u""},
      {u"//fdt:Sub", u"1b "},
      {u"//Item//Sub", u"1a 2b "},
      {u"(//Sub|//Item)", u"1 1a 2 2a 2b "},
      {u"//fdt:Item | //Item/Sub", u"1a 2b 3 "},
      {u"//Item[@fdt:tag]", u"1 "},
      {u"//Item[@f:tag='t1']", u"1 "},
      {u"//Item[not(@kind)]", u"1 2a "},
      {u"//Item[not(Sub)]", u"2 "},
      {u"//Item[Sub/@id='2b']", u"2a "},
      {u"//*[@kind='x' and @or='y']", u"3 "},
      {u"//*[@or = \"y\" or @id='2']", u"2 3 "},
      {u"//*[@id='//Item[0]']", u""},
      {u"/FDT/Item[0]", u"1 "},
      {u"/FDT/Item[1]", u"2 "},
      {u"/FDT/Item[2]", u""},
      {u"//and/..", u"3 "},
      {u"//and", u"3a "},
      {u"//fdt:Sub/@q:x/..", u"1b "},
  };
  for (const auto& row : kCases) {
    std::u16string ids;
    // The optional is dereferenced unchecked, so a query in the table may select only elements
    // with an `id`. The root has none, and a row that returned it would be undefined behaviour.
    for (const auto& node : document.SelectAll(row.query)) ids += *node.Attribute(u"id") + u" ";
    EXPECT_EQ(ids, row.ids) << ToUtf8(row.query);
  }
  // Positions count among the children of one parent. Item 2 is the second Item below the root,
  // and the nested 2a is at position 0 of its own parent, so one node is left.
  EXPECT_EQ(document.Select(u"//Item[1]/@id").Text(), u"2");
  EXPECT_EQ(document.Select(u"//and").Select(u"../@kind").Text(), u"x");
  // The three namespace declarations at the root are not attributes for a query; with them the
  // count would be 16.
  EXPECT_EQ(document.SelectAll(u"//@*").size(), 13u);
  for (const auto* query : {u"", u"//", u"//a[", u"//a[@b='x", u"count(", u"//unknown()"}) {
    EXPECT_THROW(document.SelectAll(query), ComError) << ToUtf8(query);
  }
}

TEST(XmlDocument, SelectsByValuesThatWouldBreakAQuery) {
  const auto document = XmlDocument::FromText(u"<a><b k=\"'] | //c['\" v='1'/><b k='x' v='2'/><c k='x'/></a>");
  // Pasted into a quoted comparison, this value would end the string and give `//b[@k=''] |
  // //c['']`, a different query. As an argument it is compared as a whole and finds the first `b`.
  const auto found = document.SelectAllWith(u"//b", u"k", u"'] | //c['");
  ASSERT_EQ(found.size(), 1u);
  EXPECT_EQ(found[0].Attribute(u"v"), u"1");
}

TEST(XmlDocument, WritesTheDeclarationsThatItsNamesNeedAndNoOthers) {
  XmlDocument document;
  auto root = document.Append(document.CreateElement(u"FDT", u"x-schema:A.xml"));
  // Has to come before `fdt:tag` is set below: that call passes no namespace and finds the prefix
  // through the parent, which is also why `item` is appended first.
  root.SetAttribute(u"xmlns:fdt", u"x-schema:F.xml");
  auto item = root.Append(document.CreateElement(u"Item", u"x-schema:A.xml"));
  item.SetAttribute(u"z", u"1");
  item.SetAttribute(u"fdt:tag", u"2");
  item.SetAttribute(u"a", u"3");
  auto foreign = item.Append(document.CreateElement(u"fdt:Value", u"x-schema:F.xml"));
  // An element in no namespace needs `xmlns=""` when it is written below the default namespace of
  // the root. Written from `foreign` alone, where no default is in force, it needs none.
  foreign.Append(document.CreateElement(u"Plain"));
  root.Append(document.CreateElement(u"q:Other", u"x-schema:Q.xml"));
  EXPECT_EQ(Xml(document),
            "<FDT xmlns=\"x-schema:A.xml\" xmlns:fdt=\"x-schema:F.xml\"><Item z=\"1\" fdt:tag=\"2\" a=\"3\">"
            "<fdt:Value><Plain xmlns=\"\"/></fdt:Value></Item><q:Other xmlns:q=\"x-schema:Q.xml\"/></FDT>");
  EXPECT_EQ(Xml(XmlDocument::FromText(document.Xml())), Xml(document));

  EXPECT_EQ(Xml(foreign), "<fdt:Value xmlns:fdt=\"x-schema:F.xml\"><Plain/></fdt:Value>");
  XmlDocument other;
  // Across documents the node is copied and also leaves its old place, so `moved` is the handle to
  // go on with in `other`. The names keep their namespaces although the root that declared them
  // stays behind.
  const auto moved = other.Append(item);
  EXPECT_EQ(moved.NamespaceUri(), u"x-schema:A.xml");
  EXPECT_EQ(Xml(XmlDocument::FromText(other.Xml())), Xml(other));
  EXPECT_TRUE(document.SelectAll(u"//Item").empty());
}

TEST(XmlDocument, BuildsElementsThatStandNowhereYet) {
  XmlDocument document;
  auto item = document.CreateElement(u"Item", u"x-schema:A.xml");
  item.SetAttribute(u"fdt:tag", u"1", u"x-schema:F.xml");
  // The prefix resolves although `item` has no parent, because the attribute set just before
  // brought its namespace along. `xml:` is bound by the XML standard and needs no declaration.
  item.AddElement(u"fdt:Value").SetAttribute(u"xml:lang", u"en");
  EXPECT_EQ(Xml(item),
            "<Item xmlns=\"x-schema:A.xml\" xmlns:fdt=\"x-schema:F.xml\" fdt:tag=\"1\"><fdt:Value "
            "xml:lang=\"en\"/></Item>");

  auto root = document.AddElement(u"FDT", u"x-schema:A.xml");
  root.SetAttribute(u"xmlns:fdt", u"x-schema:F.xml");
  root.Append(item);
  // Append returns the inserted copy, so `Sub` lands in `Copy` and not in the root. It takes the
  // default namespace that holds there and is written without a declaration.
  root.Append(item.Clone(u"Copy")).AddElement(u"Sub");
  EXPECT_EQ(ToUtf8(document.XmlWithDeclaration()),
            "<?xml version=\"1.0\"?><FDT xmlns=\"x-schema:A.xml\" xmlns:fdt=\"x-schema:F.xml\"><Item fdt:tag=\"1\">"
            "<fdt:Value xml:lang=\"en\"/></Item><Copy fdt:tag=\"1\"><fdt:Value xml:lang=\"en\"/><Sub/></Copy></FDT>");
}

TEST(XmlDocument, KeepsEveryTextThatAnAttributeOrElementCanHold) {
  // A reader turns a raw tab or line break in an attribute into a space, and a raw carriage return
  // in text into a line feed. They survive the round trip only when written as character
  // references.
  const std::u16string text = u" a\tb\nc\rd<>&\"' \u20AC\xD83D\xDE00 ";
  XmlDocument document;
  auto root = document.Append(document.CreateElement(u"a"));
  root.SetAttribute(u"b", text);
  root.SetText(text);
  const auto again = XmlDocument::FromText(document.Xml()).Root();
  EXPECT_EQ(again.Attribute(u"b"), text);
  EXPECT_EQ(again.Text(), text);
  EXPECT_THAT(Xml(document), HasSubstr("b=\" a&#9;b&#10;c&#13;d&lt;&gt;&amp;&quot;' \u20AC\U0001F600 \""));

  // The length is given because the text starts with a null character, which would otherwise end
  // it at once. The null, U+0001, U+FFFF and the lone surrogate can't stand in XML and each turn
  // into U+FFFD; the `x` stays.
  root.SetAttribute(u"b", std::u16string(u"\0\x01x\xFFFF\xD800", 5));
  EXPECT_EQ(XmlDocument::FromText(document.Xml()).Root().Attribute(u"b"), u"\uFFFD\uFFFDx\uFFFD\uFFFD");
}

TEST(XmlDocument, MovesNodesAndKeepsRemovedOnesUsable) {
  auto document = XmlDocument::FromText(u"<r xmlns:p='u'><a/><b><c p:x='1'/></b>text<d/></r>");
  auto root = document.Root();
  auto b = root.Select(u"b");
  root.InsertBefore(b, root.FirstChild());
  EXPECT_EQ(Xml(root), "<r xmlns:p=\"u\"><b><c p:x=\"1\"/></b><a/>text<d/></r>");
  root.Select(u"a").ReplaceWith(root.Select(u"d"));
  EXPECT_EQ(Xml(root), "<r xmlns:p=\"u\"><b><c p:x=\"1\"/></b><d/>text</r>");

  const auto c = b.FirstChild();
  const auto x = c.Attributes().front();
  // The replacement is a child of the node it replaces, so it has to be taken out of `b` first.
  // `b` ends up without a parent and without children, as the last check shows.
  b.ReplaceWith(c);
  EXPECT_EQ(Xml(root), "<r xmlns:p=\"u\"><c p:x=\"1\"/><d/>text</r>");
  EXPECT_TRUE(root.FirstChild().RemoveAttribute(u"p:x"));
  root.SetText(u"new");
  EXPECT_EQ(Xml(document), "<r xmlns:p=\"u\">new</r>");

  // From here on the tree is held only by handles to what was removed: `b`, `c` and `x`. Reading
  // them after `root` and `document` are reset shows that a single handle keeps the memory valid.
  document.Root().ReplaceWith(document.CreateElement(u"s"));
  root = {};
  document = {};
  EXPECT_EQ(x.Name() + x.NamespaceUri() + x.Text(), u"p:xu1");
  EXPECT_EQ(Xml(b), "<b/>");
}

TEST(XmlDocument, RefusesWhatWouldBeNoXml) {
  auto document = XmlDocument::FromText(u"<a><b c='1'/>text</a>");
  auto root = document.Root();
  auto b = root.FirstChild();
  const auto text = XmlDocument::FromText(u"<a>text</a>").Root().FirstChild();
  // All entries work on the same `document`, one after another, so none may leave a change behind,
  // not even a partial one. They cover second roots, text beside the root, a node placed below
  // itself, empty handles, bad names, and prefixes that are reserved or have no namespace.
  const std::function<void()> kRefused[] = {
      [&] { document.Append(document.CreateElement(u"second")); },
      [&] { document.Append(text); },
      [&] { b.Append(root); },
      [&] { root.ReplaceWith(text); },
      [&] { root.Append(b.Attributes().front()); },
      [&] { root.Append(document); },
      [&] { root.Append({}); },
      [&] { XmlNode().Append(b); },
      [&] { XmlNode().Remove(); },
      [&] { document.CreateElement(u"two words"); },
      [&] { document.CreateElement(u""); },
      [&] { XmlDocument::FromText(u"<a><!--b--></a>").Root().FirstChild().SetText(u"a--b"); },
      [&] { b.SetAttribute(u"1", u""); },
      [&] { b.SetAttribute(u"undeclared:c", u""); },
      [&] { b.SetAttribute(u"c", u"", u"a namespace without a prefix"); },
      [&] { b.SetAttribute(u"xmlns:p", u""); },
      [&] { b.SetAttribute(u"xmlns:xml", u"u"); },
      [&] { b.SetAttribute(u"xmlns:xmlns", u"u"); },
      [&] { document.CreateElement(u"xmlns:a", u"u"); },
      [&] { document.CreateElement(u"p:a"); },
      [&] { b.Clone(u"p:a"); },
      [&] { document.AddElement(u"second"); },
      [&] { b.Attributes().front().AddElement(u"a"); },
  };
  for (std::size_t i = 0; i < std::size(kRefused); ++i) EXPECT_THROW(kRefused[i](), ComError) << i;
  EXPECT_EQ(Xml(document), "<a><b c=\"1\"/>text</a>");
}

TEST(XmlDocument, LoadsOrRefusesDamagedTexts) {
  const std::u16string whole =
      u"<?xml version='1.0' encoding='utf-16'?>\n"
      u"<FDT xmlns='x-schema:Plant.xml' xmlns:f='x-schema:Types.xml' f:id='1'>\n  <Channel id='1' tag='T1'>"
      u"<f:Unit code='57'/></Channel>\n  <Channel id='2'>\u00B5g &#10;<![CDATA[<]]></Channel><!-- end -->\n</FDT>";
  const TemporaryFolder folder;
  XmlSchemas schemas;
  schemas.Add(folder.Write("Plant.xml", R"(<Schema><AttributeType name="id" type="ui1"/><ElementType name="Channel">
      <attribute type="id"/></ElementType><ElementType name="FDT" content="eltOnly" model="closed">
      <element type="Channel" maxOccurs="*"/><attribute type="f:id"/></ElementType></Schema>)"));
  // A fixed seed makes the damage the same in each run, so a failure can be repeated.
  std::mt19937 random(1);
  int loaded = 0;
  for (int i = 0; i < 10000; ++i) {
    auto text = whole;
    for (auto damages = random() % 3 + 1; damages > 0; --damages) {
      // The text can't become empty, which would make this a division by zero: at most three
      // erasures of up to 7 characters take 21 from a much longer text.
      const auto place = random() % text.size();
      if (random() % 2) {
        // Three times in four an ASCII character, which tends to hit the syntax, otherwise any
        // 16-bit unit, lone surrogates included.
        text[place] = static_cast<char16_t>(random() % 4 ? random() % 128 : random());
      } else {
        text.erase(place, random() % 8);
      }
    }
    XmlDocument document;
    try {
      // Odd rounds also check against the schemas. XmlParseError is the one accepted way to
      // refuse; any other exception ends the test as a failure.
      document = XmlDocument::FromText(text, i % 2 ? &schemas : nullptr);
    } catch (const XmlParseError& error) {
      EXPECT_FALSE(error.Where().reason.empty());
      continue;
    }
    ++loaded;
    // The result doesn't matter, and the damage may have removed the node. The call just has to
    // cope with whatever tree was loaded.
    document.Select(u"//Channel[@id='1']/@tag").Text();
    // Moves the first child to the end, so that writing is tried on a changed tree and not just on
    // the one that was read.
    if (auto first = document.Root().FirstChild()) document.Root().Append(first);
    const auto written = document.Xml();
    // What was written must load again, without schemas, and give the same text when written once
    // more.
    EXPECT_EQ(ToUtf8(XmlDocument::FromText(written).Xml()), ToUtf8(written));
  }
  // Guards against a reader that refuses nearly everything, for which the checks in the loop would
  // hardly run.
  EXPECT_GT(loaded, 100);
}

}  // namespace

}  // namespace dtm
