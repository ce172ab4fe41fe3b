#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace dtm {

// What a device sends back on the link.
struct HartAnswer {
  std::uint8_t response_code = 0;
  std::uint8_t device_status = 0;
  std::vector<std::uint8_t> data;
};

// A device at the end of a HART link.
class IHartDevice {
 public:
  virtual ~IHartDevice() = default;

  // Empty when no answer comes. Several threads may ask at the same time.
  virtual std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) = 0;
};

}  // namespace dtm
