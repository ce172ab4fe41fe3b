/*
 * Holds constant tables that pair a number from the device with a text key and, where given, a
 * help key and a severity. There are two kinds: in a choice table the whole value selects one row,
 * while in a bit table each row is a mask and several rows can apply at once. Keys with BitEnum in
 * them belong to bit tables. Numbers are often sparse, so a row has to be found by its value and
 * not by its position. Sensors 1 and 2 often have twin tables with the same numbers but their own
 * keys, and such twins have to be changed together.
 */
#pragma once

#include "DeviceModel/parameters/ParameterDefinition.h"

namespace dtm {

// Choices and status bits of the detector's own parameters, by parameter name.
// clang-format off
namespace entries {

using enum FlagStatus;

// A choice table without gaps: 32 rows for 0 to 31, which is all that five bits can express. The
// value is a code and not a mask, so 3 has a text of its own and does not mean 1 and 2 together.
// The number in each key repeats the value, so both must be changed together.
constexpr CPossibleEnumValue VAR_sensorFaultCode[] = {
    {0, u"VAR_sensorFaultCode_0_EnumDescr"},
    {1, u"VAR_sensorFaultCode_1_EnumDescr"},
    {2, u"VAR_sensorFaultCode_2_EnumDescr"},
    {3, u"VAR_sensorFaultCode_3_EnumDescr"},
    {4, u"VAR_sensorFaultCode_4_EnumDescr"},
    {5, u"VAR_sensorFaultCode_5_EnumDescr"},
    {6, u"VAR_sensorFaultCode_6_EnumDescr"},
    {7, u"VAR_sensorFaultCode_7_EnumDescr"},
    {8, u"VAR_sensorFaultCode_8_EnumDescr"},
    {9, u"VAR_sensorFaultCode_9_EnumDescr"},
    {10, u"VAR_sensorFaultCode_10_EnumDescr"},
    {11, u"VAR_sensorFaultCode_11_EnumDescr"},
    {12, u"VAR_sensorFaultCode_12_EnumDescr"},
    {13, u"VAR_sensorFaultCode_13_EnumDescr"},
    {14, u"VAR_sensorFaultCode_14_EnumDescr"},
    {15, u"VAR_sensorFaultCode_15_EnumDescr"},
    {16, u"VAR_sensorFaultCode_16_EnumDescr"},
    {17, u"VAR_sensorFaultCode_17_EnumDescr"},
    {18, u"VAR_sensorFaultCode_18_EnumDescr"},
    {19, u"VAR_sensorFaultCode_19_EnumDescr"},
    {20, u"VAR_sensorFaultCode_20_EnumDescr"},
    {21, u"VAR_sensorFaultCode_21_EnumDescr"},
    {22, u"VAR_sensorFaultCode_22_EnumDescr"},
    {23, u"VAR_sensorFaultCode_23_EnumDescr"},
    {24, u"VAR_sensorFaultCode_24_EnumDescr"},
    {25, u"VAR_sensorFaultCode_25_EnumDescr"},
    {26, u"VAR_sensorFaultCode_26_EnumDescr"},
    {27, u"VAR_sensorFaultCode_27_EnumDescr"},
    {28, u"VAR_sensorFaultCode_28_EnumDescr"},
    {29, u"VAR_sensorFaultCode_29_EnumDescr"},
    {30, u"VAR_sensorFaultCode_30_EnumDescr"},
    {31, u"VAR_sensorFaultCode_31_EnumDescr"},
};

// Covers 0 to 16 without gaps. The last code, 16, is an ordinary number here, although the same
// number is a mask in the bit tables further down. The size of the array follows from its rows, so
// a new code needs no other change in this table.
constexpr CPossibleEnumValue VAR_systemFaultCode[] = {
    {0, u"VAR_systemFaultCode_0_EnumDescr"},
    {1, u"VAR_systemFaultCode_1_EnumDescr"},
    {2, u"VAR_systemFaultCode_2_EnumDescr"},
    {3, u"VAR_systemFaultCode_3_EnumDescr"},
    {4, u"VAR_systemFaultCode_4_EnumDescr"},
    {5, u"VAR_systemFaultCode_5_EnumDescr"},
    {6, u"VAR_systemFaultCode_6_EnumDescr"},
    {7, u"VAR_systemFaultCode_7_EnumDescr"},
    {8, u"VAR_systemFaultCode_8_EnumDescr"},
    {9, u"VAR_systemFaultCode_9_EnumDescr"},
    {10, u"VAR_systemFaultCode_10_EnumDescr"},
    {11, u"VAR_systemFaultCode_11_EnumDescr"},
    {12, u"VAR_systemFaultCode_12_EnumDescr"},
    {13, u"VAR_systemFaultCode_13_EnumDescr"},
    {14, u"VAR_systemFaultCode_14_EnumDescr"},
    {15, u"VAR_systemFaultCode_15_EnumDescr"},
    {16, u"VAR_systemFaultCode_16_EnumDescr"},
};

// The numbers are the engineering unit codes of HART, so a row must not be renumbered to close a
// gap. There is no row for 0, 125 to 129, 156 to 159, 170 to 234 or 240 to 249. After the first
// gap the position no longer follows the code: 124 stands at index 123, but 130 stands at index
// 124. The highest code, 253, still fits in one byte. The rows give neither help nor severity.
constexpr CPossibleEnumValue input_units[] = {
    {1, u"InH2O"},
    {2, u"InHg"},
    {3, u"FtH2O"},
    {4, u"mmH2O"},
    {5, u"mmHg"},
    {6, u"psi"},
    {7, u"bar"},
    {8, u"mbar"},
    {9, u"g_SqCm"},
    {10, u"kg_SqCm"},
    {11, u"PA"},
    {12, u"kPA"},
    {13, u"torr"},
    {14, u"ATM"},
    {15, u"CuFt_min"},
    {16, u"gal_min"},
    {17, u"l_min"},
    {18, u"ImpGal_min"},
    {19, u"CuMtr_hr"},
    {20, u"ft_s"},
    {21, u"mtr_s"},
    {22, u"gal_s"},
    {23, u"MillionGal_day"},
    {24, u"l_s"},
    {25, u"MilL_day"},
    {26, u"CuFt_s"},
    {27, u"CuFt_day"},
    {28, u"CuMtr_s"},
    {29, u"CuMtr_day"},
    {30, u"ImpGal_hr"},
    {31, u"ImpGal_day"},
    {32, u"degC"},
    {33, u"degF"},
    {34, u"degR"},
    {35, u"Kelvin"},
    {36, u"mV"},
    {37, u"Ohm"},
    {38, u"Hz"},
    {39, u"mA"},
    {40, u"gal"},
    {41, u"liter"},
    {42, u"ImpGal"},
    {43, u"CuMtr"},
    {44, u"ft"},
    {45, u"meter"},
    {46, u"bbl"},
    {47, u"in"},
    {48, u"cm"},
    {49, u"mm"},
    {50, u"min"},
    {51, u"sec"},
    {52, u"hr"},
    {53, u"day"},
    {54, u"centi_stokes"},
    {55, u"cpoise"},
    {56, u"uMho"},
    {57, u"Percent"},
    {58, u"v"},
    {59, u"pH"},
    {60, u"gram"},
    {61, u"kg"},
    {62, u"MetTon"},
    {63, u"lb"},
    {64, u"ShTon"},
    {65, u"LTon"},
    {66, u"mSiemen_cm"},
    {67, u"uSiemen_cm"},
    {68, u"newton"},
    {69, u"newton_meter"},
    {70, u"g_s"},
    {71, u"g_min"},
    {72, u"g_hr"},
    {73, u"kg_s"},
    {74, u"kg_min"},
    {75, u"kg_hr"},
    {76, u"kg_day"},
    {77, u"MetTon_min"},
    {78, u"MetTon_hr"},
    {79, u"MetTon_day"},
    {80, u"lb_s"},
    {81, u"lb_min"},
    {82, u"lb_hr"},
    {83, u"lb_day"},
    {84, u"ShTon_min"},
    {85, u"ShTon_hr"},
    {86, u"ShTon_day"},
    {87, u"LTon_hr"},
    {88, u"LTon_day"},
    {89, u"deka_therm"},
    {90, u"SGU"},
    {91, u"g_CuCm"},
    {92, u"kg_CuMtr"},
    {93, u"lb_gal"},
    {94, u"lb_CuFt"},
    {95, u"g_ml"},
    {96, u"kg_l"},
    {97, u"g_l"},
    {98, u"lb_CuIn"},
    {99, u"ShTon_CuYd"},
    {100, u"degTwad"},
    {101, u"degBrix"},
    {102, u"degBaum_hv"},
    {103, u"degBaum_lt"},
    {104, u"degAPI"},
    {105, u"Percent_sol_wt"},
    {106, u"Percent_sol_vol"},
    {107, u"degBall"},
    {108, u"proof_vol"},
    {109, u"proof_mass"},
    {110, u"bush"},
    {111, u"CuYd"},
    {112, u"CuFt"},
    {113, u"CuIn"},
    {114, u"in_s"},
    {115, u"in_min"},
    {116, u"ft_min"},
    {117, u"deg_s"},
    {118, u"rev_s"},
    {119, u"rpm"},
    {120, u"mtr_hr"},
    {121, u"normal_cubic_meter_per_hour"},
    {122, u"normal_liter_per_hour"},
    {123, u"standard_cubic_feet_per_minute"},
    {124, u"bbl_liq"},
    {130, u"CuFt_hr"},
    {131, u"CuMtr_min"},
    {132, u"bbl_s"},
    {133, u"bbl_min"},
    {134, u"bbl_hr"},
    {135, u"bbl_day"},
    {136, u"gal_hr"},
    {137, u"ImpGal_s"},
    {138, u"l_hr"},
    {139, u"parts_per_million"},
    {140, u"mega_calorie_per_hour"},
    {141, u"mega_joule_per_hour"},
    {142, u"british_thermal_unit_per_hour"},
    {143, u"degrees"},
    {144, u"radian"},
    {145, u"in_H2O_60_degrees_F"},
    {146, u"ug_l"},
    {147, u"ug_m3"},
    {148, u"percent_consistency"},
    {149, u"volume_percent"},
    {150, u"percent_StmQual"},
    {151, u"Ftin16"},
    {152, u"CuFt_lb"},
    {153, u"pico_farads"},
    {154, u"ml_l"},
    {155, u"ul_l"},
    {160, u"Percent_plato"},
    {161, u"percent_lel"},
    {162, u"mega_calorie"},
    {163, u"kOhm"},
    {164, u"mega_joule"},
    {165, u"british_thermal_unit"},
    {166, u"normal_cubic_meter"},
    {167, u"normal_liter"},
    {168, u"standard_cubic_feet"},
    {169, u"ppb"},
    {235, u"gallons_per_day"},
    {236, u"hecto_liter"},
    {237, u"mega_pascals"},
    {238, u"in_H2O_4_degrees_C"},
    {239, u"mm_H2O_4_degrees_C"},
    {250, u"not_used"},
    {251, u"none"},
    {252, u"unknown"},
    {253, u"special"},
};

// A selection of three units from input_units, with the same codes and text keys but with help
// added. A code such as 32 has a text in the long table and none here. When a unit is added, its
// code and key have to match the long table, or the same unit would be shown under two names.
constexpr CPossibleEnumValue VAR_sensorUnits_1[] = {
    {57, u"Percent", u"percent_help"},
    {139, u"parts_per_million", u"parts_per_million_help"},
    {161, u"percent_lel", u"percent_lel_help"},
};

// The codes are grouped by their high byte. For example, 1537 is 6 * 256 + 1, so it is number 1 in
// group 6. Groups 1 to 9 occur, and within a group the low byte counts up from 0 without gaps;
// group 7 is the longest with 0 to 20. Reading just the low byte would confuse 257 with 1537, so
// the value needs two bytes.
constexpr CPossibleEnumValue VAR_sensorType_1[] = {
    {256, u"VAR_sensorType_1_256_EnumDescr"},
    {257, u"VAR_sensorType_1_257_EnumDescr"},
    {512, u"VAR_sensorType_1_512_EnumDescr"},
    {768, u"VAR_sensorType_1_768_EnumDescr"},
    {1024, u"VAR_sensorType_1_1024_EnumDescr"},
    {1280, u"VAR_sensorType_1_1280_EnumDescr"},
    {1536, u"VAR_sensorType_1_1536_EnumDescr"},
    {1537, u"VAR_sensorType_1_1537_EnumDescr"},
    {1538, u"VAR_sensorType_1_1538_EnumDescr"},
    {1539, u"VAR_sensorType_1_1539_EnumDescr"},
    {1540, u"VAR_sensorType_1_1540_EnumDescr"},
    {1541, u"VAR_sensorType_1_1541_EnumDescr"},
    {1792, u"VAR_sensorType_1_1792_EnumDescr"},
    {1793, u"VAR_sensorType_1_1793_EnumDescr"},
    {1794, u"VAR_sensorType_1_1794_EnumDescr"},
    {1795, u"VAR_sensorType_1_1795_EnumDescr"},
    {1796, u"VAR_sensorType_1_1796_EnumDescr"},
    {1797, u"VAR_sensorType_1_1797_EnumDescr"},
    {1798, u"VAR_sensorType_1_1798_EnumDescr"},
    {1799, u"VAR_sensorType_1_1799_EnumDescr"},
    {1800, u"VAR_sensorType_1_1800_EnumDescr"},
    {1801, u"VAR_sensorType_1_1801_EnumDescr"},
    {1802, u"VAR_sensorType_1_1802_EnumDescr"},
    {1803, u"VAR_sensorType_1_1803_EnumDescr"},
    {1804, u"VAR_sensorType_1_1804_EnumDescr"},
    {1805, u"VAR_sensorType_1_1805_EnumDescr"},
    {1806, u"VAR_sensorType_1_1806_EnumDescr"},
    {1807, u"VAR_sensorType_1_1807_EnumDescr"},
    {1808, u"VAR_sensorType_1_1808_EnumDescr"},
    {1809, u"VAR_sensorType_1_1809_EnumDescr"},
    {1810, u"VAR_sensorType_1_1810_EnumDescr"},
    {1811, u"VAR_sensorType_1_1811_EnumDescr"},
    {1812, u"VAR_sensorType_1_1812_EnumDescr"},
    {2048, u"VAR_sensorType_1_2048_EnumDescr"},
    {2049, u"VAR_sensorType_1_2049_EnumDescr"},
    {2050, u"VAR_sensorType_1_2050_EnumDescr"},
    {2051, u"VAR_sensorType_1_2051_EnumDescr"},
    {2052, u"VAR_sensorType_1_2052_EnumDescr"},
    {2053, u"VAR_sensorType_1_2053_EnumDescr"},
    {2054, u"VAR_sensorType_1_2054_EnumDescr"},
    {2055, u"VAR_sensorType_1_2055_EnumDescr"},
    {2056, u"VAR_sensorType_1_2056_EnumDescr"},
    {2057, u"VAR_sensorType_1_2057_EnumDescr"},
    {2058, u"VAR_sensorType_1_2058_EnumDescr"},
    {2059, u"VAR_sensorType_1_2059_EnumDescr"},
    {2304, u"VAR_sensorType_1_2304_EnumDescr"},
    {2305, u"VAR_sensorType_1_2305_EnumDescr"},
    {2306, u"VAR_sensorType_1_2306_EnumDescr"},
    {2307, u"VAR_sensorType_1_2307_EnumDescr"},
};

// Has the same 49 codes as the table for sensor 1, in the same order, with keys of its own. A type
// added to just one of the two would have a name on one sensor and none on the other.
constexpr CPossibleEnumValue VAR_sensorType_2[] = {
    {256, u"VAR_sensorType_2_256_EnumDescr"},
    {257, u"VAR_sensorType_2_257_EnumDescr"},
    {512, u"VAR_sensorType_2_512_EnumDescr"},
    {768, u"VAR_sensorType_2_768_EnumDescr"},
    {1024, u"VAR_sensorType_2_1024_EnumDescr"},
    {1280, u"VAR_sensorType_2_1280_EnumDescr"},
    {1536, u"VAR_sensorType_2_1536_EnumDescr"},
    {1537, u"VAR_sensorType_2_1537_EnumDescr"},
    {1538, u"VAR_sensorType_2_1538_EnumDescr"},
    {1539, u"VAR_sensorType_2_1539_EnumDescr"},
    {1540, u"VAR_sensorType_2_1540_EnumDescr"},
    {1541, u"VAR_sensorType_2_1541_EnumDescr"},
    {1792, u"VAR_sensorType_2_1792_EnumDescr"},
    {1793, u"VAR_sensorType_2_1793_EnumDescr"},
    {1794, u"VAR_sensorType_2_1794_EnumDescr"},
    {1795, u"VAR_sensorType_2_1795_EnumDescr"},
    {1796, u"VAR_sensorType_2_1796_EnumDescr"},
    {1797, u"VAR_sensorType_2_1797_EnumDescr"},
    {1798, u"VAR_sensorType_2_1798_EnumDescr"},
    {1799, u"VAR_sensorType_2_1799_EnumDescr"},
    {1800, u"VAR_sensorType_2_1800_EnumDescr"},
    {1801, u"VAR_sensorType_2_1801_EnumDescr"},
    {1802, u"VAR_sensorType_2_1802_EnumDescr"},
    {1803, u"VAR_sensorType_2_1803_EnumDescr"},
    {1804, u"VAR_sensorType_2_1804_EnumDescr"},
    {1805, u"VAR_sensorType_2_1805_EnumDescr"},
    {1806, u"VAR_sensorType_2_1806_EnumDescr"},
    {1807, u"VAR_sensorType_2_1807_EnumDescr"},
    {1808, u"VAR_sensorType_2_1808_EnumDescr"},
    {1809, u"VAR_sensorType_2_1809_EnumDescr"},
    {1810, u"VAR_sensorType_2_1810_EnumDescr"},
    {1811, u"VAR_sensorType_2_1811_EnumDescr"},
    {1812, u"VAR_sensorType_2_1812_EnumDescr"},
    {2048, u"VAR_sensorType_2_2048_EnumDescr"},
    {2049, u"VAR_sensorType_2_2049_EnumDescr"},
    {2050, u"VAR_sensorType_2_2050_EnumDescr"},
    {2051, u"VAR_sensorType_2_2051_EnumDescr"},
    {2052, u"VAR_sensorType_2_2052_EnumDescr"},
    {2053, u"VAR_sensorType_2_2053_EnumDescr"},
    {2054, u"VAR_sensorType_2_2054_EnumDescr"},
    {2055, u"VAR_sensorType_2_2055_EnumDescr"},
    {2056, u"VAR_sensorType_2_2056_EnumDescr"},
    {2057, u"VAR_sensorType_2_2057_EnumDescr"},
    {2058, u"VAR_sensorType_2_2058_EnumDescr"},
    {2059, u"VAR_sensorType_2_2059_EnumDescr"},
    {2304, u"VAR_sensorType_2_2304_EnumDescr"},
    {2305, u"VAR_sensorType_2_2305_EnumDescr"},
    {2306, u"VAR_sensorType_2_2306_EnumDescr"},
    {2307, u"VAR_sensorType_2_2307_EnumDescr"},
};

// Code 0 stands for a variable without a class, and the classes run from 64 to 91 without gaps.
// The jump after the first row puts 64 at index 1. These are whole codes: 65 is pressure, not 64
// with another bit added, and a value from 1 to 63 has no text.
constexpr CPossibleEnumValue VAR_sensorClassification_1[] = {
    {0, u"device_variable_not_classified"},
    {64, u"temperature_classification"},
    {65, u"pressure_classification"},
    {66, u"volumetric_flow_classification"},
    {67, u"velocity_classification"},
    {68, u"volume_classification"},
    {69, u"length_classification"},
    {70, u"time_classification"},
    {71, u"mass_classification"},
    {72, u"mass_flow_classification"},
    {73, u"mass_per_volume_classification"},
    {74, u"viscosity_classification"},
    {75, u"angular_velocity_classification"},
    {76, u"area_classification"},
    {77, u"energy_work_classification"},
    {78, u"force_classification"},
    {79, u"power_classification"},
    {80, u"frequency_classification"},
    {81, u"analytical_classification"},
    {82, u"capacitance_classification"},
    {83, u"emf_classification"},
    {84, u"current_classification"},
    {85, u"resistance_classification"},
    {86, u"angle_classification"},
    {87, u"conductance_classification"},
    {88, u"volume_per_volume_classification"},
    {89, u"volume_per_mass_classification"},
    {90, u"concentration_classification"},
    {91, u"valve_actuator_classification"},
};

// A sparse choice table with 26 codes between 1 and 127. There are runs at 30 to 32, 57 to 66 and
// 123 to 127, and single codes between them. Zero has no row, so a value of 0 finds no text here.
// A value such as 7 is one state and must not be split into bits.
constexpr CPossibleEnumValue VAR_sensorStatus_1[] = {
    {1, u"VAR_sensorStatus_1_1_EnumDescr"},
    {5, u"VAR_sensorStatus_1_5_EnumDescr"},
    {7, u"VAR_sensorStatus_1_7_EnumDescr"},
    {10, u"VAR_sensorStatus_1_10_EnumDescr"},
    {30, u"VAR_sensorStatus_1_30_EnumDescr"},
    {31, u"VAR_sensorStatus_1_31_EnumDescr"},
    {32, u"VAR_sensorStatus_1_32_EnumDescr"},
    {40, u"VAR_sensorStatus_1_40_EnumDescr"},
    {45, u"VAR_sensorStatus_1_45_EnumDescr"},
    {47, u"VAR_sensorStatus_1_47_EnumDescr"},
    {52, u"VAR_sensorStatus_1_52_EnumDescr"},
    {57, u"VAR_sensorStatus_1_57_EnumDescr"},
    {58, u"VAR_sensorStatus_1_58_EnumDescr"},
    {59, u"VAR_sensorStatus_1_59_EnumDescr"},
    {60, u"VAR_sensorStatus_1_60_EnumDescr"},
    {61, u"VAR_sensorStatus_1_61_EnumDescr"},
    {62, u"VAR_sensorStatus_1_62_EnumDescr"},
    {63, u"VAR_sensorStatus_1_63_EnumDescr"},
    {64, u"VAR_sensorStatus_1_64_EnumDescr"},
    {65, u"VAR_sensorStatus_1_65_EnumDescr"},
    {66, u"VAR_sensorStatus_1_66_EnumDescr"},
    {123, u"VAR_sensorStatus_1_123_EnumDescr"},
    {124, u"VAR_sensorStatus_1_124_EnumDescr"},
    {125, u"VAR_sensorStatus_1_125_EnumDescr"},
    {126, u"VAR_sensorStatus_1_126_EnumDescr"},
    {127, u"VAR_sensorStatus_1_127_EnumDescr"},
};

// The codes match those of sensor 1 row by row, gaps included. The keys differ in the sensor
// number alone, which is easy to miss when rows are copied from one table to the other.
constexpr CPossibleEnumValue VAR_sensorStatus_2[] = {
    {1, u"VAR_sensorStatus_2_1_EnumDescr"},
    {5, u"VAR_sensorStatus_2_5_EnumDescr"},
    {7, u"VAR_sensorStatus_2_7_EnumDescr"},
    {10, u"VAR_sensorStatus_2_10_EnumDescr"},
    {30, u"VAR_sensorStatus_2_30_EnumDescr"},
    {31, u"VAR_sensorStatus_2_31_EnumDescr"},
    {32, u"VAR_sensorStatus_2_32_EnumDescr"},
    {40, u"VAR_sensorStatus_2_40_EnumDescr"},
    {45, u"VAR_sensorStatus_2_45_EnumDescr"},
    {47, u"VAR_sensorStatus_2_47_EnumDescr"},
    {52, u"VAR_sensorStatus_2_52_EnumDescr"},
    {57, u"VAR_sensorStatus_2_57_EnumDescr"},
    {58, u"VAR_sensorStatus_2_58_EnumDescr"},
    {59, u"VAR_sensorStatus_2_59_EnumDescr"},
    {60, u"VAR_sensorStatus_2_60_EnumDescr"},
    {61, u"VAR_sensorStatus_2_61_EnumDescr"},
    {62, u"VAR_sensorStatus_2_62_EnumDescr"},
    {63, u"VAR_sensorStatus_2_63_EnumDescr"},
    {64, u"VAR_sensorStatus_2_64_EnumDescr"},
    {65, u"VAR_sensorStatus_2_65_EnumDescr"},
    {66, u"VAR_sensorStatus_2_66_EnumDescr"},
    {123, u"VAR_sensorStatus_2_123_EnumDescr"},
    {124, u"VAR_sensorStatus_2_124_EnumDescr"},
    {125, u"VAR_sensorStatus_2_125_EnumDescr"},
    {126, u"VAR_sensorStatus_2_126_EnumDescr"},
    {127, u"VAR_sensorStatus_2_127_EnumDescr"},
};

// Families 4 to 10 are followed by 250, which shares the key not_used with the same code in
// input_units. A change to that text therefore shows in both places. Values from 0 to 3 have no
// row.
constexpr CPossibleEnumValue VAR_sensorFamily_1[] = {
    {4, u"temperature_family"},
    {5, u"pressure_family"},
    {6, u"actuator_family"},
    {7, u"simple_pid_family"},
    {8, u"ph_family"},
    {9, u"conductivity_family"},
    {10, u"totalizer_family"},
    {250, u"not_used"},
};

// The one choice table here whose rows differ in severity. The empty braces fill the place of the
// help key, because the severity comes fourth. The row for 3, good, names no severity and gets the
// default of the type. The codes are plain numbers from 0 to 3, so bits taken from a larger status
// byte would have to be shifted down before they match a row.
constexpr CPossibleEnumValue VAR_sensorPDQ_1[] = {
    {0, u"bad", {}, FlagStatus::kFailure},
    {1, u"poor_accuracy", {}, FlagStatus::kOutOfSpecification},
    {2, u"manual_fixed", {}, FlagStatus::kFunctionCheck},
    {3, u"good"},
};

// Has all four values of two bits, so a two-bit value cannot miss. Unlike the quality above, no
// row names a severity, not even constant.
constexpr CPossibleEnumValue VAR_sensorLS_1[] = {
    {0, u"not_limited"},
    {1, u"low_limited"},
    {2, u"high_limited"},
    {3, u"constant"},
};

// The single row stands at 8, which is bit 3 alone. Values below it have no text in this table.
constexpr CPossibleEnumValue VAR_sensorFamStatus_1[] = {
    {8, u"more_device_family_status_available"},
};

// Zero is a real choice with its own text and does not mean that the value is missing.
constexpr CPossibleEnumValue VAR_setpointType[] = {
    {0, u"VAR_setpointType_0_EnumDescr"},
    {1, u"VAR_setpointType_1_EnumDescr"},
};

// The rows are masks, so actions can be combined: 5 is 1 + 4 and selects the first and the third.
// There is no row for 0, which means that none of the three is set. A new action has to take the
// next free power of two, 8, and not 3.
constexpr CPossibleEnumValue VAR_alarmAction_1[] = {
    {1, u"VAR_alarmAction_1_1_BitEnumDescr"},
    {2, u"VAR_alarmAction_1_2_BitEnumDescr"},
    {4, u"VAR_alarmAction_1_4_BitEnumDescr"},
};

// Uses the same three masks as the alarm actions but separate keys, so the texts for warnings can
// differ from those for alarms.
constexpr CPossibleEnumValue VAR_warnAction_1[] = {
    {1, u"VAR_warnAction_1_1_BitEnumDescr"},
    {2, u"VAR_warnAction_1_2_BitEnumDescr"},
    {4, u"VAR_warnAction_1_4_BitEnumDescr"},
};

// The alarm actions of sensor 2. A value of 6, which is 2 + 4, selects the second and third rows
// exactly as it does for sensor 1, but with this table's texts.
constexpr CPossibleEnumValue VAR_alarmAction_2[] = {
    {1, u"VAR_alarmAction_2_1_BitEnumDescr"},
    {2, u"VAR_alarmAction_2_2_BitEnumDescr"},
    {4, u"VAR_alarmAction_2_4_BitEnumDescr"},
};

// With this table, each sensor has a pair for alarms and warnings. The four agree in their masks,
// so a bit at the same place corresponds to the same row in each of them.
constexpr CPossibleEnumValue VAR_warnAction_2[] = {
    {1, u"VAR_warnAction_2_1_BitEnumDescr"},
    {2, u"VAR_warnAction_2_2_BitEnumDescr"},
    {4, u"VAR_warnAction_2_4_BitEnumDescr"},
};

// Five masks, from bit 0 to bit 4; 18, for example, is 2 + 16. Help is given for the first two
// alone, and the other rows leave it at its default. No row names a severity, so these bits are
// not marked as errors the way the error bitmaps are.
constexpr CPossibleEnumValue VAR_avgStatus_1[] = {
    {1, u"VAR_avgStatus_1_1_BitEnumDescr", u"VAR_avgStatus_1_1_BitEnumHelp"},
    {2, u"VAR_avgStatus_1_2_BitEnumDescr", u"VAR_avgStatus_1_2_BitEnumHelp"},
    {4, u"VAR_avgStatus_1_4_BitEnumDescr"},
    {8, u"VAR_avgStatus_1_8_BitEnumDescr"},
    {16, u"VAR_avgStatus_1_16_BitEnumDescr"},
};

// Follows sensor 1 in the masks and also in which rows have help. If a third bit gets a help text
// there, the same row here needs one as well to keep both sensors alike.
constexpr CPossibleEnumValue VAR_avgStatus_2[] = {
    {1, u"VAR_avgStatus_2_1_BitEnumDescr", u"VAR_avgStatus_2_1_BitEnumHelp"},
    {2, u"VAR_avgStatus_2_2_BitEnumDescr", u"VAR_avgStatus_2_2_BitEnumHelp"},
    {4, u"VAR_avgStatus_2_4_BitEnumDescr"},
    {8, u"VAR_avgStatus_2_8_BitEnumDescr"},
    {16, u"VAR_avgStatus_2_16_BitEnumDescr"},
};

// Uses the general keys disable and enable in place of keys made from the parameter's name, so the
// texts are not tied to one sensor.
constexpr CPossibleEnumValue VAR_diffSuper_1[] = {
    {0, u"disable"},
    {1, u"enable"},
};

// Both states have a text made for this parameter, unlike the plain pair above. A value of 2 or
// more finds no row.
constexpr CPossibleEnumValue VAR_diffSuperAvailable_1[] = {
    {0, u"VAR_diffSuperAvailable_1_0_EnumDescr"},
    {1, u"VAR_diffSuperAvailable_1_1_EnumDescr"},
};

// The same two codes for sensor 2, whose texts can be worded separately.
constexpr CPossibleEnumValue VAR_diffSuperAvailable_2[] = {
    {0, u"VAR_diffSuperAvailable_2_0_EnumDescr"},
    {1, u"VAR_diffSuperAvailable_2_1_EnumDescr"},
};

// The codes run from 0 to 8, then jump to 21, to 47 to 50 and to 250. The row for 21 is therefore
// at index 9, and the row for 250 is at index 14. Each of the 15 rows has a help key. Here 250 has
// a text of its own and does not use the shared not_used key, so it has to be read as this table
// words it.
constexpr CPossibleEnumValue VAR_gasTable_1[] = {
    {0, u"VAR_gasTable_1_0_EnumDescr", u"VAR_gasTable_1_0_EnumHelp"},
    {1, u"VAR_gasTable_1_1_EnumDescr", u"VAR_gasTable_1_1_EnumHelp"},
    {2, u"VAR_gasTable_1_2_EnumDescr", u"VAR_gasTable_1_2_EnumHelp"},
    {3, u"VAR_gasTable_1_3_EnumDescr", u"VAR_gasTable_1_3_EnumHelp"},
    {4, u"VAR_gasTable_1_4_EnumDescr", u"VAR_gasTable_1_4_EnumHelp"},
    {5, u"VAR_gasTable_1_5_EnumDescr", u"VAR_gasTable_1_5_EnumHelp"},
    {6, u"VAR_gasTable_1_6_EnumDescr", u"VAR_gasTable_1_6_EnumHelp"},
    {7, u"VAR_gasTable_1_7_EnumDescr", u"VAR_gasTable_1_7_EnumHelp"},
    {8, u"VAR_gasTable_1_8_EnumDescr", u"VAR_gasTable_1_8_EnumHelp"},
    {21, u"VAR_gasTable_1_21_EnumDescr", u"VAR_gasTable_1_21_EnumHelp"},
    {47, u"VAR_gasTable_1_47_EnumDescr", u"VAR_gasTable_1_47_EnumHelp"},
    {48, u"VAR_gasTable_1_48_EnumDescr", u"VAR_gasTable_1_48_EnumHelp"},
    {49, u"VAR_gasTable_1_49_EnumDescr", u"VAR_gasTable_1_49_EnumHelp"},
    {50, u"VAR_gasTable_1_50_EnumDescr", u"VAR_gasTable_1_50_EnumHelp"},
    {250, u"VAR_gasTable_1_250_EnumDescr", u"VAR_gasTable_1_250_EnumHelp"},
};

// Repeats the gaps and the help of sensor 1. As the codes are the same, a number copied from one
// sensor to the other stays within the rows that have a text.
constexpr CPossibleEnumValue VAR_gasTable_2[] = {
    {0, u"VAR_gasTable_2_0_EnumDescr", u"VAR_gasTable_2_0_EnumHelp"},
    {1, u"VAR_gasTable_2_1_EnumDescr", u"VAR_gasTable_2_1_EnumHelp"},
    {2, u"VAR_gasTable_2_2_EnumDescr", u"VAR_gasTable_2_2_EnumHelp"},
    {3, u"VAR_gasTable_2_3_EnumDescr", u"VAR_gasTable_2_3_EnumHelp"},
    {4, u"VAR_gasTable_2_4_EnumDescr", u"VAR_gasTable_2_4_EnumHelp"},
    {5, u"VAR_gasTable_2_5_EnumDescr", u"VAR_gasTable_2_5_EnumHelp"},
    {6, u"VAR_gasTable_2_6_EnumDescr", u"VAR_gasTable_2_6_EnumHelp"},
    {7, u"VAR_gasTable_2_7_EnumDescr", u"VAR_gasTable_2_7_EnumHelp"},
    {8, u"VAR_gasTable_2_8_EnumDescr", u"VAR_gasTable_2_8_EnumHelp"},
    {21, u"VAR_gasTable_2_21_EnumDescr", u"VAR_gasTable_2_21_EnumHelp"},
    {47, u"VAR_gasTable_2_47_EnumDescr", u"VAR_gasTable_2_47_EnumHelp"},
    {48, u"VAR_gasTable_2_48_EnumDescr", u"VAR_gasTable_2_48_EnumHelp"},
    {49, u"VAR_gasTable_2_49_EnumDescr", u"VAR_gasTable_2_49_EnumHelp"},
    {50, u"VAR_gasTable_2_50_EnumDescr", u"VAR_gasTable_2_50_EnumHelp"},
    {250, u"VAR_gasTable_2_250_EnumDescr", u"VAR_gasTable_2_250_EnumHelp"},
};

// Names 17 bits, from 1 to 65536. The last mask is bit 16, so the value does not fit in two bytes;
// 65537 means the first and the last row together. Each row carries kError, written without its
// type thanks to the using declaration at the top. A user interface test sets the whole bitmap and
// expects the status error on each lamp, so a row with another severity would fail it.
constexpr CPossibleEnumValue VAR_sensorErrorBitmap_1[] = {
    {1, u"VAR_sensorErrorBitmap_1_1_BitEnumDescr", u"VAR_sensorErrorBitmap_1_1_BitEnumHelp", kError},
    {2, u"VAR_sensorErrorBitmap_1_2_BitEnumDescr", u"VAR_sensorErrorBitmap_1_2_BitEnumHelp", kError},
    {4, u"VAR_sensorErrorBitmap_1_4_BitEnumDescr", u"VAR_sensorErrorBitmap_1_4_BitEnumHelp", kError},
    {8, u"VAR_sensorErrorBitmap_1_8_BitEnumDescr", u"VAR_sensorErrorBitmap_1_8_BitEnumHelp", kError},
    {16, u"VAR_sensorErrorBitmap_1_16_BitEnumDescr", u"VAR_sensorErrorBitmap_1_16_BitEnumHelp", kError},
    {32, u"VAR_sensorErrorBitmap_1_32_BitEnumDescr", u"VAR_sensorErrorBitmap_1_32_BitEnumHelp", kError},
    {64, u"VAR_sensorErrorBitmap_1_64_BitEnumDescr", u"VAR_sensorErrorBitmap_1_64_BitEnumHelp", kError},
    {128, u"VAR_sensorErrorBitmap_1_128_BitEnumDescr", u"VAR_sensorErrorBitmap_1_128_BitEnumHelp", kError},
    {256, u"VAR_sensorErrorBitmap_1_256_BitEnumDescr", u"VAR_sensorErrorBitmap_1_256_BitEnumHelp", kError},
    {512, u"VAR_sensorErrorBitmap_1_512_BitEnumDescr", u"VAR_sensorErrorBitmap_1_512_BitEnumHelp", kError},
    {1024, u"VAR_sensorErrorBitmap_1_1024_BitEnumDescr", u"VAR_sensorErrorBitmap_1_1024_BitEnumHelp", kError},
    {2048, u"VAR_sensorErrorBitmap_1_2048_BitEnumDescr", u"VAR_sensorErrorBitmap_1_2048_BitEnumHelp", kError},
    {4096, u"VAR_sensorErrorBitmap_1_4096_BitEnumDescr", u"VAR_sensorErrorBitmap_1_4096_BitEnumHelp", kError},
    {8192, u"VAR_sensorErrorBitmap_1_8192_BitEnumDescr", u"VAR_sensorErrorBitmap_1_8192_BitEnumHelp", kError},
    {16384, u"VAR_sensorErrorBitmap_1_16384_BitEnumDescr", u"VAR_sensorErrorBitmap_1_16384_BitEnumHelp", kError},
    {32768, u"VAR_sensorErrorBitmap_1_32768_BitEnumDescr", u"VAR_sensorErrorBitmap_1_32768_BitEnumHelp", kError},
    {65536, u"VAR_sensorErrorBitmap_1_65536_BitEnumDescr", u"VAR_sensorErrorBitmap_1_65536_BitEnumHelp", kError},
};

// Sensor 2 has the same 17 masks and the same severity. The same test covers this bitmap too, so a
// severity changed here alone would also be noticed.
constexpr CPossibleEnumValue VAR_sensorErrorBitmap_2[] = {
    {1, u"VAR_sensorErrorBitmap_2_1_BitEnumDescr", u"VAR_sensorErrorBitmap_2_1_BitEnumHelp", kError},
    {2, u"VAR_sensorErrorBitmap_2_2_BitEnumDescr", u"VAR_sensorErrorBitmap_2_2_BitEnumHelp", kError},
    {4, u"VAR_sensorErrorBitmap_2_4_BitEnumDescr", u"VAR_sensorErrorBitmap_2_4_BitEnumHelp", kError},
    {8, u"VAR_sensorErrorBitmap_2_8_BitEnumDescr", u"VAR_sensorErrorBitmap_2_8_BitEnumHelp", kError},
    {16, u"VAR_sensorErrorBitmap_2_16_BitEnumDescr", u"VAR_sensorErrorBitmap_2_16_BitEnumHelp", kError},
    {32, u"VAR_sensorErrorBitmap_2_32_BitEnumDescr", u"VAR_sensorErrorBitmap_2_32_BitEnumHelp", kError},
    {64, u"VAR_sensorErrorBitmap_2_64_BitEnumDescr", u"VAR_sensorErrorBitmap_2_64_BitEnumHelp", kError},
    {128, u"VAR_sensorErrorBitmap_2_128_BitEnumDescr", u"VAR_sensorErrorBitmap_2_128_BitEnumHelp", kError},
    {256, u"VAR_sensorErrorBitmap_2_256_BitEnumDescr", u"VAR_sensorErrorBitmap_2_256_BitEnumHelp", kError},
    {512, u"VAR_sensorErrorBitmap_2_512_BitEnumDescr", u"VAR_sensorErrorBitmap_2_512_BitEnumHelp", kError},
    {1024, u"VAR_sensorErrorBitmap_2_1024_BitEnumDescr", u"VAR_sensorErrorBitmap_2_1024_BitEnumHelp", kError},
    {2048, u"VAR_sensorErrorBitmap_2_2048_BitEnumDescr", u"VAR_sensorErrorBitmap_2_2048_BitEnumHelp", kError},
    {4096, u"VAR_sensorErrorBitmap_2_4096_BitEnumDescr", u"VAR_sensorErrorBitmap_2_4096_BitEnumHelp", kError},
    {8192, u"VAR_sensorErrorBitmap_2_8192_BitEnumDescr", u"VAR_sensorErrorBitmap_2_8192_BitEnumHelp", kError},
    {16384, u"VAR_sensorErrorBitmap_2_16384_BitEnumDescr", u"VAR_sensorErrorBitmap_2_16384_BitEnumHelp", kError},
    {32768, u"VAR_sensorErrorBitmap_2_32768_BitEnumDescr", u"VAR_sensorErrorBitmap_2_32768_BitEnumHelp", kError},
    {65536, u"VAR_sensorErrorBitmap_2_65536_BitEnumDescr", u"VAR_sensorErrorBitmap_2_65536_BitEnumHelp", kError},
};

// Continues with a second set of errors in a parameter of its own, so its masks start again at 1.
// Mask 4 here and mask 4 in the first bitmap are different errors. The names end at 16384, which
// is bit 14, and bit 15 has no row.
constexpr CPossibleEnumValue VAR_sensorExtErrorBitmap_1[] = {
    {1, u"VAR_sensorExtErrorBitmap_1_1_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_1_BitEnumHelp", kError},
    {2, u"VAR_sensorExtErrorBitmap_1_2_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_2_BitEnumHelp", kError},
    {4, u"VAR_sensorExtErrorBitmap_1_4_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_4_BitEnumHelp", kError},
    {8, u"VAR_sensorExtErrorBitmap_1_8_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_8_BitEnumHelp", kError},
    {16, u"VAR_sensorExtErrorBitmap_1_16_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_16_BitEnumHelp", kError},
    {32, u"VAR_sensorExtErrorBitmap_1_32_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_32_BitEnumHelp", kError},
    {64, u"VAR_sensorExtErrorBitmap_1_64_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_64_BitEnumHelp", kError},
    {128, u"VAR_sensorExtErrorBitmap_1_128_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_128_BitEnumHelp", kError},
    {256, u"VAR_sensorExtErrorBitmap_1_256_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_256_BitEnumHelp", kError},
    {512, u"VAR_sensorExtErrorBitmap_1_512_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_512_BitEnumHelp", kError},
    {1024, u"VAR_sensorExtErrorBitmap_1_1024_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_1024_BitEnumHelp", kError},
    {2048, u"VAR_sensorExtErrorBitmap_1_2048_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_2048_BitEnumHelp", kError},
    {4096, u"VAR_sensorExtErrorBitmap_1_4096_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_4096_BitEnumHelp", kError},
    {8192, u"VAR_sensorExtErrorBitmap_1_8192_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_8192_BitEnumHelp", kError},
    {16384, u"VAR_sensorExtErrorBitmap_1_16384_BitEnumDescr", u"VAR_sensorExtErrorBitmap_1_16384_BitEnumHelp", kError},
};

// The further errors of sensor 2, with the 15 masks of sensor 1. Both the sensor number and the
// Ext in the key tell these texts apart from the three other error tables, so a copied row needs
// both parts right.
constexpr CPossibleEnumValue VAR_sensorExtErrorBitmap_2[] = {
    {1, u"VAR_sensorExtErrorBitmap_2_1_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_1_BitEnumHelp", kError},
    {2, u"VAR_sensorExtErrorBitmap_2_2_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_2_BitEnumHelp", kError},
    {4, u"VAR_sensorExtErrorBitmap_2_4_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_4_BitEnumHelp", kError},
    {8, u"VAR_sensorExtErrorBitmap_2_8_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_8_BitEnumHelp", kError},
    {16, u"VAR_sensorExtErrorBitmap_2_16_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_16_BitEnumHelp", kError},
    {32, u"VAR_sensorExtErrorBitmap_2_32_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_32_BitEnumHelp", kError},
    {64, u"VAR_sensorExtErrorBitmap_2_64_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_64_BitEnumHelp", kError},
    {128, u"VAR_sensorExtErrorBitmap_2_128_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_128_BitEnumHelp", kError},
    {256, u"VAR_sensorExtErrorBitmap_2_256_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_256_BitEnumHelp", kError},
    {512, u"VAR_sensorExtErrorBitmap_2_512_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_512_BitEnumHelp", kError},
    {1024, u"VAR_sensorExtErrorBitmap_2_1024_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_1024_BitEnumHelp", kError},
    {2048, u"VAR_sensorExtErrorBitmap_2_2048_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_2048_BitEnumHelp", kError},
    {4096, u"VAR_sensorExtErrorBitmap_2_4096_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_4096_BitEnumHelp", kError},
    {8192, u"VAR_sensorExtErrorBitmap_2_8192_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_8192_BitEnumHelp", kError},
    {16384, u"VAR_sensorExtErrorBitmap_2_16384_BitEnumDescr", u"VAR_sensorExtErrorBitmap_2_16384_BitEnumHelp", kError},
};

// Twenty modes from 0 to 19 without gaps. The sensor is in one mode at a time as far as this table
// goes: 3 is a mode of its own and not modes 1 and 2 together. A code of 20 or more has no text.
constexpr CPossibleEnumValue VAR_sensorOperMode_1[] = {
    {0, u"VAR_sensorOperMode_1_0_EnumDescr"},
    {1, u"VAR_sensorOperMode_1_1_EnumDescr"},
    {2, u"VAR_sensorOperMode_1_2_EnumDescr"},
    {3, u"VAR_sensorOperMode_1_3_EnumDescr"},
    {4, u"VAR_sensorOperMode_1_4_EnumDescr"},
    {5, u"VAR_sensorOperMode_1_5_EnumDescr"},
    {6, u"VAR_sensorOperMode_1_6_EnumDescr"},
    {7, u"VAR_sensorOperMode_1_7_EnumDescr"},
    {8, u"VAR_sensorOperMode_1_8_EnumDescr"},
    {9, u"VAR_sensorOperMode_1_9_EnumDescr"},
    {10, u"VAR_sensorOperMode_1_10_EnumDescr"},
    {11, u"VAR_sensorOperMode_1_11_EnumDescr"},
    {12, u"VAR_sensorOperMode_1_12_EnumDescr"},
    {13, u"VAR_sensorOperMode_1_13_EnumDescr"},
    {14, u"VAR_sensorOperMode_1_14_EnumDescr"},
    {15, u"VAR_sensorOperMode_1_15_EnumDescr"},
    {16, u"VAR_sensorOperMode_1_16_EnumDescr"},
    {17, u"VAR_sensorOperMode_1_17_EnumDescr"},
    {18, u"VAR_sensorOperMode_1_18_EnumDescr"},
    {19, u"VAR_sensorOperMode_1_19_EnumDescr"},
};

// Mirrors the modes of sensor 1. The calibration view for sensor 2 in the user interface test
// contains a field labelled as the operating mode of sensor 2, next to the buttons that start,
// continue and abort the calibration.
constexpr CPossibleEnumValue VAR_sensorOperMode_2[] = {
    {0, u"VAR_sensorOperMode_2_0_EnumDescr"},
    {1, u"VAR_sensorOperMode_2_1_EnumDescr"},
    {2, u"VAR_sensorOperMode_2_2_EnumDescr"},
    {3, u"VAR_sensorOperMode_2_3_EnumDescr"},
    {4, u"VAR_sensorOperMode_2_4_EnumDescr"},
    {5, u"VAR_sensorOperMode_2_5_EnumDescr"},
    {6, u"VAR_sensorOperMode_2_6_EnumDescr"},
    {7, u"VAR_sensorOperMode_2_7_EnumDescr"},
    {8, u"VAR_sensorOperMode_2_8_EnumDescr"},
    {9, u"VAR_sensorOperMode_2_9_EnumDescr"},
    {10, u"VAR_sensorOperMode_2_10_EnumDescr"},
    {11, u"VAR_sensorOperMode_2_11_EnumDescr"},
    {12, u"VAR_sensorOperMode_2_12_EnumDescr"},
    {13, u"VAR_sensorOperMode_2_13_EnumDescr"},
    {14, u"VAR_sensorOperMode_2_14_EnumDescr"},
    {15, u"VAR_sensorOperMode_2_15_EnumDescr"},
    {16, u"VAR_sensorOperMode_2_16_EnumDescr"},
    {17, u"VAR_sensorOperMode_2_17_EnumDescr"},
    {18, u"VAR_sensorOperMode_2_18_EnumDescr"},
    {19, u"VAR_sensorOperMode_2_19_EnumDescr"},
};

// Five whole codes from 0 to 4. The 4 follows 3 as the next mode and is not a third bit, as it
// would be in the action tables.
constexpr CPossibleEnumValue VAR_sensorCalMode_1[] = {
    {0, u"VAR_sensorCalMode_1_0_EnumDescr"},
    {1, u"VAR_sensorCalMode_1_1_EnumDescr"},
    {2, u"VAR_sensorCalMode_1_2_EnumDescr"},
    {3, u"VAR_sensorCalMode_1_3_EnumDescr"},
    {4, u"VAR_sensorCalMode_1_4_EnumDescr"},
};

// The same five calibration modes for sensor 2, under separate keys. A mode added for one sensor
// needs the same number here.
constexpr CPossibleEnumValue VAR_sensorCalMode_2[] = {
    {0, u"VAR_sensorCalMode_2_0_EnumDescr"},
    {1, u"VAR_sensorCalMode_2_1_EnumDescr"},
    {2, u"VAR_sensorCalMode_2_2_EnumDescr"},
    {3, u"VAR_sensorCalMode_2_3_EnumDescr"},
    {4, u"VAR_sensorCalMode_2_4_EnumDescr"},
};

// Six kinds from 0 to 5, with 0 as a kind of its own. A value left at zero is therefore shown as
// the first kind and not as unknown.
constexpr CPossibleEnumValue VAR_logType[] = {
    {0, u"VAR_logType_0_EnumDescr"},
    {1, u"VAR_logType_1_EnumDescr"},
    {2, u"VAR_logType_2_EnumDescr"},
    {3, u"VAR_logType_3_EnumDescr"},
    {4, u"VAR_logType_4_EnumDescr"},
    {5, u"VAR_logType_5_EnumDescr"},
};

// A pair of states, each with a help text. The help key differs from the text key in its ending
// alone.
constexpr CPossibleEnumValue VAR_swapDelay[] = {
    {0, u"VAR_swapDelay_0_EnumDescr", u"VAR_swapDelay_0_EnumHelp"},
    {1, u"VAR_swapDelay_1_EnumDescr", u"VAR_swapDelay_1_EnumHelp"},
};

// Two states again with help. The keys contain the full name of the parameter, so renaming the
// table without the keys leaves the texts working, while renaming a key needs a matching change in
// the language texts.
constexpr CPossibleEnumValue VAR_outputEnable_Morsik[] = {
    {0, u"VAR_outputEnable_Morsik_0_EnumDescr", u"VAR_outputEnable_Morsik_0_EnumHelp"},
    {1, u"VAR_outputEnable_Morsik_1_EnumDescr", u"VAR_outputEnable_Morsik_1_EnumHelp"},
};

// A choice between two states and not a flag: both 0 and 1 have a text, whereas a bit table would
// name just the 1.
constexpr CPossibleEnumValue VAR_relayNormal_1[] = {
    {0, u"VAR_relayNormal_1_0_EnumDescr"},
    {1, u"VAR_relayNormal_1_1_EnumDescr"},
};

// The second of the pair, with the same two codes. Neither table gives help or a severity.
constexpr CPossibleEnumValue VAR_relayNormal_2[] = {
    {0, u"VAR_relayNormal_2_0_EnumDescr"},
    {1, u"VAR_relayNormal_2_1_EnumDescr"},
};

// Three exclusive choices. The value 2 is the third choice and not a second bit, so 3 has no
// meaning here.
constexpr CPossibleEnumValue VAR_relayZone[] = {
    {0, u"VAR_relayZone_0_EnumDescr"},
    {1, u"VAR_relayZone_1_EnumDescr"},
    {2, u"VAR_relayZone_2_EnumDescr"},
};

// A bit table that begins at 2, so bit 0 has no name. Seven masks follow up to 128, the top bit of
// one byte. For example, 10 is 2 + 8 and selects the first and third rows. The user interface
// tests expect a lit lamp with a label for each bit that is set, including a bit without a row.
constexpr CPossibleEnumValue VAR_relayStatus[] = {
    {2, u"VAR_relayStatus_2_BitEnumDescr", u"VAR_relayStatus_2_BitEnumHelp"},
    {4, u"VAR_relayStatus_4_BitEnumDescr", u"VAR_relayStatus_4_BitEnumHelp"},
    {8, u"VAR_relayStatus_8_BitEnumDescr", u"VAR_relayStatus_8_BitEnumHelp"},
    {16, u"VAR_relayStatus_16_BitEnumDescr", u"VAR_relayStatus_16_BitEnumHelp"},
    {32, u"VAR_relayStatus_32_BitEnumDescr", u"VAR_relayStatus_32_BitEnumHelp"},
    {64, u"VAR_relayStatus_64_BitEnumDescr", u"VAR_relayStatus_64_BitEnumHelp"},
    {128, u"VAR_relayStatus_128_BitEnumDescr", u"VAR_relayStatus_128_BitEnumHelp"},
};

// Nine codes from 0 to 8. The numbers are those of the device's parameter and are separate from
// the language that the program itself loads for its texts.
constexpr CPossibleEnumValue VAR_language[] = {
    {0, u"VAR_language_0_EnumDescr"},
    {1, u"VAR_language_1_EnumDescr"},
    {2, u"VAR_language_2_EnumDescr"},
    {3, u"VAR_language_3_EnumDescr"},
    {4, u"VAR_language_4_EnumDescr"},
    {5, u"VAR_language_5_EnumDescr"},
    {6, u"VAR_language_6_EnumDescr"},
    {7, u"VAR_language_7_EnumDescr"},
    {8, u"VAR_language_8_EnumDescr"},
};

// After 0, 1 and 2 the codes jump to 255, which is one byte with all its bits set but is still a
// single choice. The numbers are not those of input_units: 1 is a different unit there. A value
// from this parameter must therefore be looked up in this table alone.
constexpr CPossibleEnumValue VAR_altToxUnits[] = {
    {0, u"VAR_altToxUnits_0_EnumDescr", u"VAR_altToxUnits_0_EnumHelp"},
    {1, u"VAR_altToxUnits_1_EnumDescr", u"VAR_altToxUnits_1_EnumHelp"},
    {2, u"VAR_altToxUnits_2_EnumDescr", u"VAR_altToxUnits_2_EnumHelp"},
    {255, u"VAR_altToxUnits_255_EnumDescr", u"VAR_altToxUnits_255_EnumHelp"},
};

// There is no row for 1, so the codes are 0 and 2 to 5. From the second row on, the index is one
// less than the code: 2 stands at index 1 and 5 at index 4. Using the value as an index would give
// the wrong text.
constexpr CPossibleEnumValue VAR_currentRange[] = {
    {0, u"VAR_currentRange_0_EnumDescr"},
    {2, u"VAR_currentRange_2_EnumDescr"},
    {3, u"VAR_currentRange_3_EnumDescr"},
    {4, u"VAR_currentRange_4_EnumDescr"},
    {5, u"VAR_currentRange_5_EnumDescr"},
};

// Tells two states apart, each with its own help. It is a separate parameter from the next one,
// although their names begin alike, so the two values are looked up independently.
constexpr CPossibleEnumValue VAR_analogType_selectable[] = {
    {0, u"VAR_analogType_selectable_0_EnumDescr", u"VAR_analogType_selectable_0_EnumHelp"},
    {1, u"VAR_analogType_selectable_1_EnumDescr", u"VAR_analogType_selectable_1_EnumHelp"},
};

// Both possible values have a row. The test with several threads switches this parameter between 0
// and 1 while views are being built, so either value has to be shown properly at any moment.
constexpr CPossibleEnumValue VAR_analogType_isSource[] = {
    {0, u"VAR_analogType_isSource_0_EnumDescr", u"VAR_analogType_isSource_0_EnumHelp"},
    {1, u"VAR_analogType_isSource_1_EnumDescr", u"VAR_analogType_isSource_1_EnumHelp"},
};

// Names bits 0 to 8 and then bit 15; the masks 512 to 16384 have no row. The mask 32768 is the top
// bit of the two bytes that the tests write. The third place is filled on each row because the
// severity comes fourth and could not be given otherwise. A value of 257 is 256 + 1 and selects
// two rows.
constexpr CPossibleEnumValue VAR_systemStatusCrit[] = {
    {1, u"VAR_systemStatusCrit_1_BitEnumDescr", u"", kError},
    {2, u"VAR_systemStatusCrit_2_BitEnumDescr", u"", kError},
    {4, u"VAR_systemStatusCrit_4_BitEnumDescr", u"", kError},
    {8, u"VAR_systemStatusCrit_8_BitEnumDescr", u"", kError},
    {16, u"VAR_systemStatusCrit_16_BitEnumDescr", u"", kError},
    {32, u"VAR_systemStatusCrit_32_BitEnumDescr", u"", kError},
    {64, u"VAR_systemStatusCrit_64_BitEnumDescr", u"", kError},
    {128, u"VAR_systemStatusCrit_128_BitEnumDescr", u"", kError},
    {256, u"VAR_systemStatusCrit_256_BitEnumDescr", u"", kError},
    {32768, u"VAR_systemStatusCrit_32768_BitEnumDescr", u"", kError},
};

// Eight masks that fill one byte. The severity is kWarning on each row, which is what separates
// this table from the critical one: the user interface test expects warning here and error there,
// even with all bits set. Moving a condition from one table to the other therefore also means
// changing its severity.
constexpr CPossibleEnumValue VAR_systemStatusNoncrit[] = {
    {1, u"VAR_systemStatusNoncrit_1_BitEnumDescr", u"", kWarning},
    {2, u"VAR_systemStatusNoncrit_2_BitEnumDescr", u"", kWarning},
    {4, u"VAR_systemStatusNoncrit_4_BitEnumDescr", u"", kWarning},
    {8, u"VAR_systemStatusNoncrit_8_BitEnumDescr", u"", kWarning},
    {16, u"VAR_systemStatusNoncrit_16_BitEnumDescr", u"", kWarning},
    {32, u"VAR_systemStatusNoncrit_32_BitEnumDescr", u"", kWarning},
    {64, u"VAR_systemStatusNoncrit_64_BitEnumDescr", u"", kWarning},
    {128, u"VAR_systemStatusNoncrit_128_BitEnumDescr", u"", kWarning},
};

// Whole codes, not bits: 34 is a delayed response that is running, and not busy (32) together with
// invalid_selection (2). Code 0 is success. The codes have gaps, for instance 1 and 8 to 15, and
// an answer with such a code finds no text here. The codes from 33 to 36 all concern a delayed
// response.
constexpr CPossibleEnumValue response_code[] = {
    {0, u"success"},
    {2, u"invalid_selection"},
    {3, u"passed_parameter_too_large"},
    {4, u"passed_parameter_too_small"},
    {5, u"too_few_data_bytes_recieved"},
    {6, u"xmtr_specific_command_error"},
    {7, u"in_write_protect_mode"},
    {16, u"access_restricted"},
    {32, u"busy"},
    {33, u"delayed_response_initiated"},
    {34, u"delayed_response_running"},
    {35, u"delayed_response_dead"},
    {36, u"delayed_response_conflict"},
    {64, u"Command_not_implemented"},
};

// A bit table, in contrast to the response codes before it: 24 is 8 + 16 and reports a
// longitudinal parity error and a framing error at once. The same number means something else in
// the two tables, since 2 is a buffer overflow here and an invalid selection there. It must
// therefore be known which kind of byte was received before it is looked up. Bits 1, 4 and 128
// have no row.
constexpr CPossibleEnumValue comm_status[] = {
    {2, u"buffer_overflow"},
    {8, u"longitudinal_parity_error"},
    {16, u"framing_error"},
    {32, u"overrun_error"},
    {64, u"vertical_parity_error"},
};

// The first of six tables, one for each status byte. In the key, the digit after stat is the byte,
// counted from 0, and the last number is the bit, counted from 1. Mask 8 is bit 3 and so has the
// key ending in 4. All eight bits have a row.
constexpr CPossibleEnumValue device_specific_status_0[] = {
    {1, u"fld_dev_stat0_1"},
    {2, u"fld_dev_stat0_2"},
    {4, u"fld_dev_stat0_3"},
    {8, u"fld_dev_stat0_4"},
    {16, u"fld_dev_stat0_5"},
    {32, u"fld_dev_stat0_6"},
    {64, u"fld_dev_stat0_7"},
    {128, u"fld_dev_stat0_8"},
};

// The second byte. Its masks start again at 1, so a mask identifies a bit only together with the
// number of its byte: 1 here is a different condition from 1 in the table before.
constexpr CPossibleEnumValue device_specific_status_1[] = {
    {1, u"fld_dev_stat1_1"},
    {2, u"fld_dev_stat1_2"},
    {4, u"fld_dev_stat1_3"},
    {8, u"fld_dev_stat1_4"},
    {16, u"fld_dev_stat1_5"},
    {32, u"fld_dev_stat1_6"},
    {64, u"fld_dev_stat1_7"},
    {128, u"fld_dev_stat1_8"},
};

// The third byte, although its name ends in 2, because the bytes are counted from 0. A value of
// 129 is 128 + 1 and selects the first and last rows.
constexpr CPossibleEnumValue device_specific_status_2[] = {
    {1, u"fld_dev_stat2_1"},
    {2, u"fld_dev_stat2_2"},
    {4, u"fld_dev_stat2_3"},
    {8, u"fld_dev_stat2_4"},
    {16, u"fld_dev_stat2_5"},
    {32, u"fld_dev_stat2_6"},
    {64, u"fld_dev_stat2_7"},
    {128, u"fld_dev_stat2_8"},
};

// The keys carry no severity and no help, in this byte as in the other five, so the meaning of a
// bit comes from its text alone.
constexpr CPossibleEnumValue device_specific_status_3[] = {
    {1, u"fld_dev_stat3_1"},
    {2, u"fld_dev_stat3_2"},
    {4, u"fld_dev_stat3_3"},
    {8, u"fld_dev_stat3_4"},
    {16, u"fld_dev_stat3_5"},
    {32, u"fld_dev_stat3_6"},
    {64, u"fld_dev_stat3_7"},
    {128, u"fld_dev_stat3_8"},
};

// With one table per byte, no mask goes beyond 128. If the bytes were joined into one number, the
// masks would no longer match.
constexpr CPossibleEnumValue device_specific_status_4[] = {
    {1, u"fld_dev_stat4_1"},
    {2, u"fld_dev_stat4_2"},
    {4, u"fld_dev_stat4_3"},
    {8, u"fld_dev_stat4_4"},
    {16, u"fld_dev_stat4_5"},
    {32, u"fld_dev_stat4_6"},
    {64, u"fld_dev_stat4_7"},
    {128, u"fld_dev_stat4_8"},
};

// The last of the six. A further byte would need a table of its own, with 6 in its keys in the
// same pattern.
constexpr CPossibleEnumValue device_specific_status_5[] = {
    {1, u"fld_dev_stat5_1"},
    {2, u"fld_dev_stat5_2"},
    {4, u"fld_dev_stat5_3"},
    {8, u"fld_dev_stat5_4"},
    {16, u"fld_dev_stat5_5"},
    {32, u"fld_dev_stat5_6"},
    {64, u"fld_dev_stat5_7"},
    {128, u"fld_dev_stat5_8"},
};

// Whole codes with wide gaps: 0 and 1, then 239 and 251. Zero means high, so a value that was
// never filled in would look like a real setting. Having no alarm is code 251 and not 0; it shares
// the key none with the same code in input_units.
constexpr CPossibleEnumValue loop_alarm_code[] = {
    {0, u"high"},
    {1, u"low"},
    {239, u"hold_last_output_value"},
    {251, u"none"},
};

// Just one bit, mask 1, has a name. It is a bit table with a single row, so any odd value selects
// it, while a choice table would need exactly 1.
constexpr CPossibleEnumValue loop_flags[] = {
    {1, u"loop_flags_1_BitEnumDescr"},
};

// Two exclusive codes with general keys, so the texts are not tied to one parameter. Any code
// other than 0 and 1 has no row and so no text from this table.
constexpr CPossibleEnumValue transfer_function[] = {
    {0, u"linear"},
    {1, u"square_root"},
};

}  // namespace entries

}  // namespace dtm
