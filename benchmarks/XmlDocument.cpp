#include "platform/xml/XmlDocument.h"

#include <benchmark/benchmark.h>

namespace dtm {

namespace {

// A document of about this size, as a frame would describe its devices.
std::u16string DeviceList(std::size_t size) {
  std::u16string text = u"<?xml version='1.0'?><FDT xmlns='x-schema:A.xml' xmlns:fdt='x-schema:F.xml'>";
  while (text.size() < size) {
    text += u"<Device fdt:tag='GD-1012' busAddress='12'><fdt:Value value='4.25' unit='%LEL' label='Gas 1'/></Device>";
  }
  return text + u"<Last value='1'/></FDT>";
}

void LoadXml(benchmark::State& state) {
  const auto text = DeviceList(static_cast<std::size_t>(state.range()));
  for (auto _ : state) benchmark::DoNotOptimize(XmlDocument::FromText(text));
}
BENCHMARK(LoadXml)->Arg(1 << 10)->Arg(1 << 20)->Unit(benchmark::kMicrosecond);

void QueryXml(benchmark::State& state, const char16_t* query) {
  auto document = XmlDocument::FromText(DeviceList(static_cast<std::size_t>(state.range())));
  const XmlPrefix prefixes[] = {{u"fdt", u"x-schema:F.xml"}};
  document.SetSelectionNamespaces(prefixes);
  for (auto _ : state) benchmark::DoNotOptimize(document.Select(query));
}
BENCHMARK_CAPTURE(QueryXml, Name, u"//Last/@value")->Arg(1 << 10)->Arg(1 << 20)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(QueryXml, Prefix, u"//fdt:Value")->Arg(1 << 10)->Arg(1 << 20)->Unit(benchmark::kMicrosecond);

void WriteXml(benchmark::State& state) {
  const auto document = XmlDocument::FromText(DeviceList(static_cast<std::size_t>(state.range())));
  for (auto _ : state) benchmark::DoNotOptimize(document.Xml());
}
BENCHMARK(WriteXml)->Arg(1 << 10)->Arg(1 << 20)->Unit(benchmark::kMicrosecond);

}  // namespace

}  // namespace dtm
