/*
 * Compares the XML wrapper with libxml2 used directly, for loading and building, and times queries
 * and writing of the wrapper alone. One generated text feeds the loading, querying and writing,
 * while the two builders make a similar device list node by node. Each benchmark runs at two
 * sizes, which shows how its cost grows with the document.
 */
#include "platform/xml/XmlDocument.h"

#include <benchmark/benchmark.h>
#include <libxml/parser.h>
#include <libxml/tree.h>

#include "platform/Text.h"

namespace dtm {

namespace {

// A document of about this size, as a frame would describe its devices.
std::u16string DeviceList(std::size_t size) {
  std::u16string text = u"<?xml version='1.0'?><FDT xmlns='x-schema:A.xml' xmlns:fdt='x-schema:F.xml'>";
  // Adds whole devices of 102 characters until the size is reached, so the result exceeds it by
  // the rest of a device and the closing part.
  while (text.size() < size) {
    text += u"<Device fdt:tag='GD-1012' busAddress='12'><fdt:Value value='4.25' unit='%LEL' label='Gas 1'/></Device>";
  }
  // This one element behind all devices is what the query by name asks for.
  return text + u"<Last value='1'/></FDT>";
}
constexpr std::size_t kDeviceSize = 100;  // of one device in that text

void Sizes(benchmark::internal::Benchmark* benchmark) {
  // Divided by kDeviceSize, these give the builders 10 and 10485 devices.
  benchmark->Arg(1 << 10)->Arg(1 << 20)->Unit(benchmark::kMicrosecond);
}

void LoadXml(benchmark::State& state) {
  const auto text = DeviceList(static_cast<std::size_t>(state.range()));
  for (auto _ : state) benchmark::DoNotOptimize(XmlDocument::FromText(text));
}
BENCHMARK(LoadXml)->Apply(Sizes);

void LoadXmlByLibraryAlone(benchmark::State& state) {
  // The library reads bytes, so the conversion from UTF-16 is done before the loop and is not
  // timed here.
  const auto text = ToUtf8(DeviceList(static_cast<std::size_t>(state.range())));
  for (auto _ : state) xmlFreeDoc(xmlReadMemory(text.data(), static_cast<int>(text.size()), nullptr, nullptr, 0));
}
BENCHMARK(LoadXmlByLibraryAlone)->Apply(Sizes);

void QueryXml(benchmark::State& state, const char16_t* query) {
  auto document = XmlDocument::FromText(DeviceList(static_cast<std::size_t>(state.range())));
  // The query has its own binding of the prefix. What counts in a match is the URI, not the prefix
  // in the text.
  const XmlPrefix prefixes[] = {{u"fdt", u"x-schema:F.xml"}};
  document.SetSelectionNamespaces(prefixes);
  for (auto _ : state) benchmark::DoNotOptimize(document.Select(query));
}
BENCHMARK_CAPTURE(QueryXml, Name, u"//Last/@value")->Apply(Sizes);
BENCHMARK_CAPTURE(QueryXml, Prefix, u"//fdt:Value")->Apply(Sizes);

void WriteXml(benchmark::State& state) {
  const auto document = XmlDocument::FromText(DeviceList(static_cast<std::size_t>(state.range())));
  for (auto _ : state) benchmark::DoNotOptimize(document.Xml());
}
BENCHMARK(WriteXml)->Apply(Sizes);

// Costs the same in a document of any size.
void WriteOneElement(benchmark::State& state) {
  const auto document = XmlDocument::FromText(DeviceList(static_cast<std::size_t>(state.range())));
  // The first device, which has the same content in both sizes.
  const auto device = document.Root().FirstChild();
  for (auto _ : state) benchmark::DoNotOptimize(device.Xml());
}
BENCHMARK(WriteOneElement)->Apply(Sizes);

void BuildXml(benchmark::State& state) {
  const auto devices = static_cast<std::size_t>(state.range()) / kDeviceSize;
  for (auto _ : state) {
    XmlDocument document;
    auto root = document.AddElement(u"FDT", u"x-schema:A.xml");
    // Declares the prefix on the root, before the first name that uses it.
    root.SetAttribute(u"xmlns:fdt", u"x-schema:F.xml");
    for (std::size_t i = 0; i < devices; ++i) {
      auto device = root.AddElement(u"Device", u"x-schema:A.xml");
      device.SetAttribute(u"fdt:tag", u"GD-1012");
      device.SetAttribute(u"busAddress", u"12");
      auto value = device.AddElement(u"fdt:Value", u"x-schema:F.xml");
      value.SetAttribute(u"value", u"4.25");
      value.SetAttribute(u"unit", u"%LEL");
      value.SetAttribute(u"label", u"Gas 1");
    }
  }
}
BENCHMARK(BuildXml)->Apply(Sizes);

// The measure for BuildXml, which may take twice as long.
void BuildXmlByLibraryAlone(benchmark::State& state) {
  const auto chars = [](const char* text) { return reinterpret_cast<const xmlChar*>(text); };
  const auto devices = static_cast<std::size_t>(state.range()) / kDeviceSize;
  for (auto _ : state) {
    xmlDoc* document = xmlNewDoc(nullptr);
    // The root is made without a namespace, because xmlNewNs needs the node that is to carry the
    // declaration.
    xmlNode* root = xmlNewDocNode(document, nullptr, chars("FDT"), nullptr);
    xmlDocSetRootElement(document, root);
    root->ns = xmlNewNs(root, chars("x-schema:A.xml"), nullptr);
    xmlNs* fdt = xmlNewNs(root, chars("x-schema:F.xml"), chars("fdt"));
    for (std::size_t i = 0; i < devices; ++i) {
      xmlNode* device = xmlNewChild(root, root->ns, chars("Device"), nullptr);
      xmlSetNsProp(device, fdt, chars("tag"), chars("GD-1012"));
      xmlSetProp(device, chars("busAddress"), chars("12"));
      xmlNode* value = xmlNewChild(device, fdt, chars("Value"), nullptr);
      xmlSetProp(value, chars("value"), chars("4.25"));
      xmlSetProp(value, chars("unit"), chars("%LEL"));
      xmlSetProp(value, chars("label"), chars("Gas 1"));
    }
    // Frees the nodes and namespaces along with the document, within the measured time.
    xmlFreeDoc(document);
  }
}
BENCHMARK(BuildXmlByLibraryAlone)->Apply(Sizes);

}  // namespace

}  // namespace dtm
