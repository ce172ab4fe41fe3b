/*
 * Gives compile-time tables that turn a numeric device type code into a description string and,
 * for many entries, a help string, with one table per manufacturer parameter. Most tables hold a
 * type twice: as a bare one-byte code, and as a two-byte value whose low byte is that code and
 * whose high byte is fixed for the table. A bare code such as 1 recurs in many tables for
 * different devices, so the table must be chosen before the code is looked up. kModelCodes gathers
 * spans over the tables, so a new table is reached through it once it is listed there too.
 */
#pragma once

#include "DeviceModel/parameters/ParameterDefinition.h"

namespace dtm {

// The device types of each manufacturer, by the name of its parameter. The manufacturers stand in the order of their
// codes.
// clang-format off
namespace entries {

// Codes stand here in their bare form alone, with no two-byte twins. Both strings contain the
// code, so 7 takes Standard_model_code_7_EnumDescr and Standard_model_code_7_EnumHelp, and a new
// code needs its own pair. The code is not an index: 4 to 6, 9 to 15 and 23 are absent, and 99
// follows 24 as the fourteenth entry, at index 13.
constexpr CPossibleEnumValue Standard_model_code[] = {
    {1, u"Standard_model_code_1_EnumDescr", u"Standard_model_code_1_EnumHelp"},
    {2, u"Standard_model_code_2_EnumDescr", u"Standard_model_code_2_EnumHelp"},
    {3, u"Standard_model_code_3_EnumDescr", u"Standard_model_code_3_EnumHelp"},
    {7, u"Standard_model_code_7_EnumDescr", u"Standard_model_code_7_EnumHelp"},
    {8, u"Standard_model_code_8_EnumDescr", u"Standard_model_code_8_EnumHelp"},
    {16, u"Standard_model_code_16_EnumDescr", u"Standard_model_code_16_EnumHelp"},
    {17, u"Standard_model_code_17_EnumDescr", u"Standard_model_code_17_EnumHelp"},
    {18, u"Standard_model_code_18_EnumDescr", u"Standard_model_code_18_EnumHelp"},
    {19, u"Standard_model_code_19_EnumDescr", u"Standard_model_code_19_EnumHelp"},
    {20, u"Standard_model_code_20_EnumDescr", u"Standard_model_code_20_EnumHelp"},
    {21, u"Standard_model_code_21_EnumDescr", u"Standard_model_code_21_EnumHelp"},
    {22, u"Standard_model_code_22_EnumDescr", u"Standard_model_code_22_EnumHelp"},
    {24, u"Standard_model_code_24_EnumDescr", u"Standard_model_code_24_EnumHelp"},
    {99, u"Standard_model_code_99_EnumDescr", u"Standard_model_code_99_EnumHelp"},
};

// 772 is 3 × 256 + 4, so its low byte is the bare code 4. Both forms share one description string,
// while the help string contains the full value, 4 in the one and 772 in the other. Whoever
// changes a type has to change both entries, or the two forms of one device would differ.
constexpr CPossibleEnumValue Ametek_model_code[] = {
    {4, u"newthermox", u"Ametek_model_code_4_EnumHelp"},
    {772, u"newthermox", u"Ametek_model_code_772_EnumHelp"},
};

// Code 3 and its twin 2563, which is 10 × 256 + 3, are given with two values, so the help member
// is left to the default of CPossibleEnumValue. A reader of these tables has to accept an entry
// without help. Help added to one form belongs on the other form as well.
constexpr CPossibleEnumValue Brooks_Instrument_model_code[] = {
    {1, u"tri20", u"Brooks_Instrument_model_code_1_EnumHelp"},
    {2, u"model_38xxva", u"Brooks_Instrument_model_code_2_EnumHelp"},
    {3, u"model_99xx_oval"},
    {4, u"quantim", u"Brooks_Instrument_model_code_4_EnumHelp"},
    {2561, u"tri20", u"Brooks_Instrument_model_code_2561_EnumHelp"},
    {2562, u"model_38xxva", u"Brooks_Instrument_model_code_2562_EnumHelp"},
    {2563, u"model_99xx_oval"},
    {2564, u"quantim", u"Brooks_Instrument_model_code_2564_EnumHelp"},
};

// The high byte is 13, which adds 3328: 20 becomes 3348 and 40 becomes 3368. The distance of 20
// between the two types stays the same in the wide form, as it must when one fixed amount is added
// to both.
constexpr CPossibleEnumValue Daniel_Industries_model_code[] = {
    {20, u"model_3400_gas_usm", u"Daniel_Industries_model_code_20_EnumHelp"},
    {40, u"model_3800_liquid_usm", u"Daniel_Industries_model_code_40_EnumHelp"},
    {3348, u"model_3400_gas_usm", u"Daniel_Industries_model_code_3348_EnumHelp"},
    {3368, u"model_3800_liquid_usm", u"Daniel_Industries_model_code_3368_EnumHelp"},
};

// Neither form of the one type has a help string, so this table can yield a description and
// nothing more. The wide value is 14 × 256 + 1 = 3585.
constexpr CPossibleEnumValue Delta_model_code[] = {
    {1, u"ht"},
    {3585, u"ht"},
};

// Codes run from 3 to 203 and again from 4355 to 4555, with 17 × 256 = 4352 added in the second
// half. That half repeats the first in the same order, so the twin of an entry lies exactly half
// the array further on; an insertion in one half alone breaks this. Gaps repeat too: 21, 22 and 28
// are missing, and so are 4373, 4374 and 4380. The type at 20 and 4372 is the one without help.
constexpr CPossibleEnumValue Endress_Hauser_model_code[] = {
    {3, u"fmu860", u"Endress_Hauser_model_code_3_EnumHelp"},
    {4, u"fmu861", u"Endress_Hauser_model_code_4_EnumHelp"},
    {5, u"fmu862", u"Endress_Hauser_model_code_5_EnumHelp"},
    {6, u"fmr130_micropilot", u"Endress_Hauser_model_code_6_EnumHelp"},
    {7, u"cerabs_cerabar_s", u"Endress_Hauser_model_code_7_EnumHelp"},
    {8, u"fec12", u"Endress_Hauser_model_code_8_EnumHelp"},
    {9, u"deltbs_deltabar_s", u"Endress_Hauser_model_code_9_EnumHelp"},
    {10, u"fmu231_fmu13x", u"Endress_Hauser_model_code_10_EnumHelp"},
    {11, u"deltaps_deltapilot", u"Endress_Hauser_model_code_11_EnumHelp"},
    {12, u"fmr23x", u"Endress_Hauser_model_code_12_EnumHelp"},
    {13, u"fmp200", u"Endress_Hauser_model_code_13_EnumHelp"},
    {14, u"cerabar_m", u"Endress_Hauser_model_code_14_EnumHelp"},
    {15, u"fmr2xx", u"Endress_Hauser_model_code_15_EnumHelp"},
    {16, u"fmr53x", u"Endress_Hauser_model_code_16_EnumHelp"},
    {17, u"fmu4x", u"Endress_Hauser_model_code_17_EnumHelp"},
    {18, u"fmp4x", u"Endress_Hauser_model_code_18_EnumHelp"},
    {19, u"fmg60", u"Endress_Hauser_model_code_19_EnumHelp"},
    {20, u"nrf590"},
    {23, u"deltabar_s", u"Endress_Hauser_model_code_23_EnumHelp"},
    {24, u"cerabar_s", u"Endress_Hauser_model_code_24_EnumHelp"},
    {25, u"cerabar_m_5x", u"Endress_Hauser_model_code_25_EnumHelp"},
    {26, u"deltapilot_s", u"Endress_Hauser_model_code_26_EnumHelp"},
    {27, u"fmu9x", u"Endress_Hauser_model_code_27_EnumHelp"},
    {29, u"fmi5x", u"Endress_Hauser_model_code_29_EnumHelp"},
    {30, u"fmr25x", u"Endress_Hauser_model_code_30_EnumHelp"},
    {31, u"fmr54x", u"Endress_Hauser_model_code_31_EnumHelp"},
    {32, u"fmp4x_2", u"Endress_Hauser_model_code_32_EnumHelp"},
    {33, u"deltabar_m_5x", u"Endress_Hauser_model_code_33_EnumHelp"},
    {35, u"deltapilot_m_5x", u"Endress_Hauser_model_code_35_EnumHelp"},
    {36, u"waterpilot_2x", u"Endress_Hauser_model_code_36_EnumHelp"},
    {50, u"promag33", u"Endress_Hauser_model_code_50_EnumHelp"},
    {51, u"prowirl70", u"Endress_Hauser_model_code_51_EnumHelp"},
    {52, u"promass63", u"Endress_Hauser_model_code_52_EnumHelp"},
    {53, u"promag39", u"Endress_Hauser_model_code_53_EnumHelp"},
    {54, u"promag35s", u"Endress_Hauser_model_code_54_EnumHelp"},
    {55, u"prowirl77", u"Endress_Hauser_model_code_55_EnumHelp"},
    {57, u"promass60", u"Endress_Hauser_model_code_57_EnumHelp"},
    {64, u"prosonic_flow_93_dmu", u"Endress_Hauser_model_code_64_EnumHelp"},
    {65, u"promag50", u"Endress_Hauser_model_code_65_EnumHelp"},
    {66, u"promag53", u"Endress_Hauser_model_code_66_EnumHelp"},
    {67, u"promag51", u"Endress_Hauser_model_code_67_EnumHelp"},
    {68, u"promag55s", u"Endress_Hauser_model_code_68_EnumHelp"},
    {69, u"promag10", u"Endress_Hauser_model_code_69_EnumHelp"},
    {70, u"promag23", u"Endress_Hauser_model_code_70_EnumHelp"},
    {80, u"promass80", u"Endress_Hauser_model_code_80_EnumHelp"},
    {81, u"promass83", u"Endress_Hauser_model_code_81_EnumHelp"},
    {82, u"promass84", u"Endress_Hauser_model_code_82_EnumHelp"},
    {83, u"promass40", u"Endress_Hauser_model_code_83_EnumHelp"},
    {86, u"prowirl72", u"Endress_Hauser_model_code_86_EnumHelp"},
    {87, u"prowirl73", u"Endress_Hauser_model_code_87_EnumHelp"},
    {88, u"prosonic_flow_90", u"Endress_Hauser_model_code_88_EnumHelp"},
    {89, u"prosonic_flow_93", u"Endress_Hauser_model_code_89_EnumHelp"},
    {97, u"prosonic_flow_92", u"Endress_Hauser_model_code_97_EnumHelp"},
    {98, u"prosonic_flow_91", u"Endress_Hauser_model_code_98_EnumHelp"},
    {100, u"at70", u"Endress_Hauser_model_code_100_EnumHelp"},
    {101, u"t_mass65", u"Endress_Hauser_model_code_101_EnumHelp"},
    {120, u"tmd832", u"Endress_Hauser_model_code_120_EnumHelp"},
    {121, u"tmd833", u"Endress_Hauser_model_code_121_EnumHelp"},
    {124, u"tmdb842", u"Endress_Hauser_model_code_124_EnumHelp"},
    {140, u"mypro_ph", u"Endress_Hauser_model_code_140_EnumHelp"},
    {141, u"mypro_lfc", u"Endress_Hauser_model_code_141_EnumHelp"},
    {142, u"mypro_lfi", u"Endress_Hauser_model_code_142_EnumHelp"},
    {181, u"nmt530", u"Endress_Hauser_model_code_181_EnumHelp"},
    {182, u"nms530", u"Endress_Hauser_model_code_182_EnumHelp"},
    {200, u"tmt182", u"Endress_Hauser_model_code_200_EnumHelp"},
    {201, u"tmt122_112", u"Endress_Hauser_model_code_201_EnumHelp"},
    {202, u"tmt162", u"Endress_Hauser_model_code_202_EnumHelp"},
    {203, u"tmt142", u"Endress_Hauser_model_code_203_EnumHelp"},
    {4355, u"fmu860", u"Endress_Hauser_model_code_4355_EnumHelp"},
    {4356, u"fmu861", u"Endress_Hauser_model_code_4356_EnumHelp"},
    {4357, u"fmu862", u"Endress_Hauser_model_code_4357_EnumHelp"},
    {4358, u"fmr130_micropilot", u"Endress_Hauser_model_code_4358_EnumHelp"},
    {4359, u"cerabs_cerabar_s", u"Endress_Hauser_model_code_4359_EnumHelp"},
    {4360, u"fec12", u"Endress_Hauser_model_code_4360_EnumHelp"},
    {4361, u"deltbs_deltabar_s", u"Endress_Hauser_model_code_4361_EnumHelp"},
    {4362, u"fmu231_fmu13x", u"Endress_Hauser_model_code_4362_EnumHelp"},
    {4363, u"deltaps_deltapilot", u"Endress_Hauser_model_code_4363_EnumHelp"},
    {4364, u"fmr23x", u"Endress_Hauser_model_code_4364_EnumHelp"},
    {4365, u"fmp200", u"Endress_Hauser_model_code_4365_EnumHelp"},
    {4366, u"cerabar_m", u"Endress_Hauser_model_code_4366_EnumHelp"},
    {4367, u"fmr2xx", u"Endress_Hauser_model_code_4367_EnumHelp"},
    {4368, u"fmr53x", u"Endress_Hauser_model_code_4368_EnumHelp"},
    {4369, u"fmu4x", u"Endress_Hauser_model_code_4369_EnumHelp"},
    {4370, u"fmp4x", u"Endress_Hauser_model_code_4370_EnumHelp"},
    {4371, u"fmg60", u"Endress_Hauser_model_code_4371_EnumHelp"},
    {4372, u"nrf590"},
    {4375, u"deltabar_s", u"Endress_Hauser_model_code_4375_EnumHelp"},
    {4376, u"cerabar_s", u"Endress_Hauser_model_code_4376_EnumHelp"},
    {4377, u"cerabar_m_5x", u"Endress_Hauser_model_code_4377_EnumHelp"},
    {4378, u"deltapilot_s", u"Endress_Hauser_model_code_4378_EnumHelp"},
    {4379, u"fmu9x", u"Endress_Hauser_model_code_4379_EnumHelp"},
    {4381, u"fmi5x", u"Endress_Hauser_model_code_4381_EnumHelp"},
    {4382, u"fmr25x", u"Endress_Hauser_model_code_4382_EnumHelp"},
    {4383, u"fmr54x", u"Endress_Hauser_model_code_4383_EnumHelp"},
    {4384, u"fmp4x_2", u"Endress_Hauser_model_code_4384_EnumHelp"},
    {4385, u"deltabar_m_5x", u"Endress_Hauser_model_code_4385_EnumHelp"},
    {4387, u"deltapilot_m_5x", u"Endress_Hauser_model_code_4387_EnumHelp"},
    {4388, u"waterpilot_2x", u"Endress_Hauser_model_code_4388_EnumHelp"},
    {4402, u"promag33", u"Endress_Hauser_model_code_4402_EnumHelp"},
    {4403, u"prowirl70", u"Endress_Hauser_model_code_4403_EnumHelp"},
    {4404, u"promass63", u"Endress_Hauser_model_code_4404_EnumHelp"},
    {4405, u"promag39", u"Endress_Hauser_model_code_4405_EnumHelp"},
    {4406, u"promag35s", u"Endress_Hauser_model_code_4406_EnumHelp"},
    {4407, u"prowirl77", u"Endress_Hauser_model_code_4407_EnumHelp"},
    {4409, u"promass60", u"Endress_Hauser_model_code_4409_EnumHelp"},
    {4416, u"prosonic_flow_93_dmu", u"Endress_Hauser_model_code_4416_EnumHelp"},
    {4417, u"promag50", u"Endress_Hauser_model_code_4417_EnumHelp"},
    {4418, u"promag53", u"Endress_Hauser_model_code_4418_EnumHelp"},
    {4419, u"promag51", u"Endress_Hauser_model_code_4419_EnumHelp"},
    {4420, u"promag55s", u"Endress_Hauser_model_code_4420_EnumHelp"},
    {4421, u"promag10", u"Endress_Hauser_model_code_4421_EnumHelp"},
    {4422, u"promag23", u"Endress_Hauser_model_code_4422_EnumHelp"},
    {4432, u"promass80", u"Endress_Hauser_model_code_4432_EnumHelp"},
    {4433, u"promass83", u"Endress_Hauser_model_code_4433_EnumHelp"},
    {4434, u"promass84", u"Endress_Hauser_model_code_4434_EnumHelp"},
    {4435, u"promass40", u"Endress_Hauser_model_code_4435_EnumHelp"},
    {4438, u"prowirl72", u"Endress_Hauser_model_code_4438_EnumHelp"},
    {4439, u"prowirl73", u"Endress_Hauser_model_code_4439_EnumHelp"},
    {4440, u"prosonic_flow_90", u"Endress_Hauser_model_code_4440_EnumHelp"},
    {4441, u"prosonic_flow_93", u"Endress_Hauser_model_code_4441_EnumHelp"},
    {4449, u"prosonic_flow_92", u"Endress_Hauser_model_code_4449_EnumHelp"},
    {4450, u"prosonic_flow_91", u"Endress_Hauser_model_code_4450_EnumHelp"},
    {4452, u"at70", u"Endress_Hauser_model_code_4452_EnumHelp"},
    {4453, u"t_mass65", u"Endress_Hauser_model_code_4453_EnumHelp"},
    {4472, u"tmd832", u"Endress_Hauser_model_code_4472_EnumHelp"},
    {4473, u"tmd833", u"Endress_Hauser_model_code_4473_EnumHelp"},
    {4476, u"tmdb842", u"Endress_Hauser_model_code_4476_EnumHelp"},
    {4492, u"mypro_ph", u"Endress_Hauser_model_code_4492_EnumHelp"},
    {4493, u"mypro_lfc", u"Endress_Hauser_model_code_4493_EnumHelp"},
    {4494, u"mypro_lfi", u"Endress_Hauser_model_code_4494_EnumHelp"},
    {4533, u"nmt530", u"Endress_Hauser_model_code_4533_EnumHelp"},
    {4534, u"nms530", u"Endress_Hauser_model_code_4534_EnumHelp"},
    {4552, u"tmt182", u"Endress_Hauser_model_code_4552_EnumHelp"},
    {4553, u"tmt122_112", u"Endress_Hauser_model_code_4553_EnumHelp"},
    {4554, u"tmt162", u"Endress_Hauser_model_code_4554_EnumHelp"},
    {4555, u"tmt142", u"Endress_Hauser_model_code_4555_EnumHelp"},
};

// Adds 18 × 256 = 4608, so 7 becomes 4615 and 89 becomes 4697. One instrument prefix can take
// several codes, told apart by the suffix: tb82ph has 80 to 83, and tb82ec, tb82te and tb82tc have
// two codes each from 84 to 89. ABB_model_code has entries of its own for the same four prefixes,
// with the suffix _combined, at 35 to 38.
constexpr CPossibleEnumValue Fischer_Porter_model_code[] = {
    {7, u"model_50xm2000", u"Fischer_Porter_model_code_7_EnumHelp"},
    {8, u"model_50xe4000", u"Fischer_Porter_model_code_8_EnumHelp"},
    {14, u"model_50vt1000", u"Fischer_Porter_model_code_14_EnumHelp"},
    {15, u"model_50vm1000", u"Fischer_Porter_model_code_15_EnumHelp"},
    {25, u"model_50xm1000", u"Fischer_Porter_model_code_25_EnumHelp"},
    {26, u"model_50sm1000", u"Fischer_Porter_model_code_26_EnumHelp"},
    {66, u"pth", u"Fischer_Porter_model_code_66_EnumHelp"},
    {80, u"tb82ph_ph", u"Fischer_Porter_model_code_80_EnumHelp"},
    {81, u"tb82ph_orp", u"Fischer_Porter_model_code_81_EnumHelp"},
    {82, u"tb82ph_pion", u"Fischer_Porter_model_code_82_EnumHelp"},
    {83, u"tb82ph_ionconc", u"Fischer_Porter_model_code_83_EnumHelp"},
    {84, u"tb82ec_cond", u"Fischer_Porter_model_code_84_EnumHelp"},
    {85, u"tb82ec_conc", u"Fischer_Porter_model_code_85_EnumHelp"},
    {86, u"tb82te_cond", u"Fischer_Porter_model_code_86_EnumHelp"},
    {87, u"tb82te_conc", u"Fischer_Porter_model_code_87_EnumHelp"},
    {88, u"tb82tc_cond", u"Fischer_Porter_model_code_88_EnumHelp"},
    {89, u"tb82tc_conc", u"Fischer_Porter_model_code_89_EnumHelp"},
    {4615, u"model_50xm2000", u"Fischer_Porter_model_code_4615_EnumHelp"},
    {4616, u"model_50xe4000", u"Fischer_Porter_model_code_4616_EnumHelp"},
    {4622, u"model_50vt1000", u"Fischer_Porter_model_code_4622_EnumHelp"},
    {4623, u"model_50vm1000", u"Fischer_Porter_model_code_4623_EnumHelp"},
    {4633, u"model_50xm1000", u"Fischer_Porter_model_code_4633_EnumHelp"},
    {4634, u"model_50sm1000", u"Fischer_Porter_model_code_4634_EnumHelp"},
    {4674, u"pth", u"Fischer_Porter_model_code_4674_EnumHelp"},
    {4688, u"tb82ph_ph", u"Fischer_Porter_model_code_4688_EnumHelp"},
    {4689, u"tb82ph_orp", u"Fischer_Porter_model_code_4689_EnumHelp"},
    {4690, u"tb82ph_pion", u"Fischer_Porter_model_code_4690_EnumHelp"},
    {4691, u"tb82ph_ionconc", u"Fischer_Porter_model_code_4691_EnumHelp"},
    {4692, u"tb82ec_cond", u"Fischer_Porter_model_code_4692_EnumHelp"},
    {4693, u"tb82ec_conc", u"Fischer_Porter_model_code_4693_EnumHelp"},
    {4694, u"tb82te_cond", u"Fischer_Porter_model_code_4694_EnumHelp"},
    {4695, u"tb82te_conc", u"Fischer_Porter_model_code_4695_EnumHelp"},
    {4696, u"tb82tc_cond", u"Fischer_Porter_model_code_4696_EnumHelp"},
    {4697, u"tb82tc_conc", u"Fischer_Porter_model_code_4697_EnumHelp"},
};

// The high byte 19 adds 4864, giving 4867, 4869 and 4872 for 3, 5 and 8. The last entry of either
// half has no help string, so a help name must be read from the entry and not built from the table
// name and the code: for 8 there is none.
constexpr CPossibleEnumValue Fisher_Controls_model_code[] = {
    {3, u"dvc6000", u"Fisher_Controls_model_code_3_EnumHelp"},
    {5, u"dvc2000", u"Fisher_Controls_model_code_5_EnumHelp"},
    {8, u"model_4320_position_monitor"},
    {4867, u"dvc6000", u"Fisher_Controls_model_code_4867_EnumHelp"},
    {4869, u"dvc2000", u"Fisher_Controls_model_code_4869_EnumHelp"},
    {4872, u"model_4320_position_monitor"},
};

// Adds 20 × 256 = 5120, so 1 becomes 5121 and 125 becomes 5245. Two families of strings differ by
// one digit and do not follow the same order: model_876cr, model_876ec and model_876ph are 3, 4
// and 5, while model_875ph, model_875cr and model_875ec are 48, 53 and 54. The 876 entries and
// mag2 have no help in either half.
constexpr CPossibleEnumValue Foxboro_model_code[] = {
    {1, u"mag2"},
    {2, u"ia_spt_premium2", u"Foxboro_model_code_2_EnumHelp"},
    {3, u"model_876cr"},
    {4, u"model_876ec"},
    {5, u"model_876ph"},
    {29, u"imv31", u"Foxboro_model_code_29_EnumHelp"},
    {30, u"vortex84", u"Foxboro_model_code_30_EnumHelp"},
    {40, u"imt96", u"Foxboro_model_code_40_EnumHelp"},
    {41, u"imt25_imt25l", u"Foxboro_model_code_41_EnumHelp"},
    {46, u"ia_series", u"Foxboro_model_code_46_EnumHelp"},
    {47, u"imv_series", u"Foxboro_model_code_47_EnumHelp"},
    {48, u"model_875ph", u"Foxboro_model_code_48_EnumHelp"},
    {51, u"vortex83", u"Foxboro_model_code_51_EnumHelp"},
    {52, u"cft50", u"Foxboro_model_code_52_EnumHelp"},
    {53, u"model_875cr", u"Foxboro_model_code_53_EnumHelp"},
    {54, u"model_875ec", u"Foxboro_model_code_54_EnumHelp"},
    {56, u"rtt15", u"Foxboro_model_code_56_EnumHelp"},
    {125, u"cft30", u"Foxboro_model_code_125_EnumHelp"},
    {5121, u"mag2"},
    {5122, u"ia_spt_premium2", u"Foxboro_model_code_5122_EnumHelp"},
    {5123, u"model_876cr"},
    {5124, u"model_876ec"},
    {5125, u"model_876ph"},
    {5149, u"imv31", u"Foxboro_model_code_5149_EnumHelp"},
    {5150, u"vortex84", u"Foxboro_model_code_5150_EnumHelp"},
    {5160, u"imt96", u"Foxboro_model_code_5160_EnumHelp"},
    {5161, u"imt25_imt25l", u"Foxboro_model_code_5161_EnumHelp"},
    {5166, u"ia_series", u"Foxboro_model_code_5166_EnumHelp"},
    {5167, u"imv_series", u"Foxboro_model_code_5167_EnumHelp"},
    {5168, u"model_875ph", u"Foxboro_model_code_5168_EnumHelp"},
    {5171, u"vortex83", u"Foxboro_model_code_5171_EnumHelp"},
    {5172, u"cft50", u"Foxboro_model_code_5172_EnumHelp"},
    {5173, u"model_875cr", u"Foxboro_model_code_5173_EnumHelp"},
    {5174, u"model_875ec", u"Foxboro_model_code_5174_EnumHelp"},
    {5176, u"rtt15", u"Foxboro_model_code_5176_EnumHelp"},
    {5245, u"cft30", u"Foxboro_model_code_5245_EnumHelp"},
};

// Code 129 needs an unsigned low byte. With 21 × 256 = 5376 it gives 5505, but read as a signed
// byte it would be -127 and give 5249, which is not in the table.
constexpr CPossibleEnumValue Fuji_model_code[] = {
    {1, u"fcx_ac", u"Fuji_model_code_1_EnumHelp"},
    {2, u"fcx_a2_c2_a3", u"Fuji_model_code_2_EnumHelp"},
    {129, u"frc", u"Fuji_model_code_129_EnumHelp"},
    {5377, u"fcx_ac", u"Fuji_model_code_5377_EnumHelp"},
    {5378, u"fcx_a2_c2_a3", u"Fuji_model_code_5378_EnumHelp"},
    {5505, u"frc", u"Fuji_model_code_5505_EnumHelp"},
};

// Entries are sorted by code and not by string: teu471 is 3, teu421 is 4 and teu211 is 5. The high
// byte 22 adds 5632, so 64 becomes 5696 and 135 becomes 5767. The first two types have no help in
// either half.
constexpr CPossibleEnumValue Hartmann_Braun_model_code[] = {
    {3, u"teu471"},
    {4, u"teu421"},
    {5, u"teu211", u"Hartmann_Braun_model_code_5_EnumHelp"},
    {6, u"ts11", u"Hartmann_Braun_model_code_6_EnumHelp"},
    {8, u"th02", u"Hartmann_Braun_model_code_8_EnumHelp"},
    {64, u"tzidc200", u"Hartmann_Braun_model_code_64_EnumHelp"},
    {65, u"tzidc", u"Hartmann_Braun_model_code_65_EnumHelp"},
    {133, u"as800", u"Hartmann_Braun_model_code_133_EnumHelp"},
    {135, u"contrac", u"Hartmann_Braun_model_code_135_EnumHelp"},
    {5635, u"teu471"},
    {5636, u"teu421"},
    {5637, u"teu211", u"Hartmann_Braun_model_code_5637_EnumHelp"},
    {5638, u"ts11", u"Hartmann_Braun_model_code_5638_EnumHelp"},
    {5640, u"th02", u"Hartmann_Braun_model_code_5640_EnumHelp"},
    {5696, u"tzidc200", u"Hartmann_Braun_model_code_5696_EnumHelp"},
    {5697, u"tzidc", u"Hartmann_Braun_model_code_5697_EnumHelp"},
    {5765, u"as800", u"Hartmann_Braun_model_code_5765_EnumHelp"},
    {5767, u"contrac", u"Hartmann_Braun_model_code_5767_EnumHelp"},
};

// The description st3000 stands here at 1 and 5889, and again in Yamatake_model_code at 2 and
// 13826, so a description string does not tell which table it came from. Wide values are 23 × 256
// = 5888 above the bare ones. Two strings start with smartcet: the one at 6 has help, the one at
// 10 has none.
constexpr CPossibleEnumValue Honeywell_model_code[] = {
    {1, u"st3000", u"Honeywell_model_code_1_EnumHelp"},
    {2, u"stt25t", u"Honeywell_model_code_2_EnumHelp"},
    {3, u"hw_flow_magew_plus", u"Honeywell_model_code_3_EnumHelp"},
    {4, u"stt25h", u"Honeywell_model_code_4_EnumHelp"},
    {5, u"herculine", u"Honeywell_model_code_5_EnumHelp"},
    {6, u"smartcet", u"Honeywell_model_code_6_EnumHelp"},
    {7, u"stt17h", u"Honeywell_model_code_7_EnumHelp"},
    {8, u"st2500"},
    {9, u"stt25s", u"Honeywell_model_code_9_EnumHelp"},
    {10, u"smartcet_cet5500m"},
    {80, u"twm9000", u"Honeywell_model_code_80_EnumHelp"},
    {5889, u"st3000", u"Honeywell_model_code_5889_EnumHelp"},
    {5890, u"stt25t", u"Honeywell_model_code_5890_EnumHelp"},
    {5891, u"hw_flow_magew_plus", u"Honeywell_model_code_5891_EnumHelp"},
    {5892, u"stt25h", u"Honeywell_model_code_5892_EnumHelp"},
    {5893, u"herculine", u"Honeywell_model_code_5893_EnumHelp"},
    {5894, u"smartcet", u"Honeywell_model_code_5894_EnumHelp"},
    {5895, u"stt17h", u"Honeywell_model_code_5895_EnumHelp"},
    {5896, u"st2500"},
    {5897, u"stt25s", u"Honeywell_model_code_5897_EnumHelp"},
    {5898, u"smartcet_cet5500m"},
    {5968, u"twm9000", u"Honeywell_model_code_5968_EnumHelp"},
};

// The table name starts with a small letter, and the help strings repeat that spelling, as in
// kayray_model_code_9_EnumHelp. A change of case in one place would part the name from its
// strings. Wide values add 25 × 256 = 6400, so 8 becomes 6408 and 15 becomes 6415.
constexpr CPossibleEnumValue kayray_model_code[] = {
    {8, u"model_4050"},
    {9, u"model_3680_dens", u"kayray_model_code_9_EnumHelp"},
    {10, u"model_4790", u"kayray_model_code_10_EnumHelp"},
    {11, u"accupulse_pro", u"kayray_model_code_11_EnumHelp"},
    {15, u"model_3280_steam_qual"},
    {6408, u"model_4050"},
    {6409, u"model_3680_dens", u"kayray_model_code_6409_EnumHelp"},
    {6410, u"model_4790", u"kayray_model_code_6410_EnumHelp"},
    {6411, u"accupulse_pro", u"kayray_model_code_6411_EnumHelp"},
    {6415, u"model_3280_steam_qual"},
};

// Strings starting with model_2600t_ are scattered over 3, 4, 5, 7, 137, 138, 140 and 142, with an
// unrelated string at 141, so a range check on the code cannot pick out that group. The wide half
// adds 26 × 256 = 6656, from 6657 for 1 up to 6809 for 153. Codes 6 and 14 are absent, and so are
// 6662 and 6670.
constexpr CPossibleEnumValue ABB_model_code[] = {
    {1, u"ksx", u"ABB_model_code_1_EnumHelp"},
    {2, u"model_600t", u"ABB_model_code_2_EnumHelp"},
    {3, u"model_2600t_268", u"ABB_model_code_3_EnumHelp"},
    {4, u"model_2600t_264xxx", u"ABB_model_code_4_EnumHelp"},
    {5, u"model_2600t_364", u"ABB_model_code_5_EnumHelp"},
    {7, u"model_2600t_266xxx_pdp", u"ABB_model_code_7_EnumHelp"},
    {8, u"kst", u"ABB_model_code_8_EnumHelp"},
    {9, u"th01", u"ABB_model_code_9_EnumHelp"},
    {10, u"model_658t", u"ABB_model_code_10_EnumHelp"},
    {11, u"ttx300_family", u"ABB_model_code_11_EnumHelp"},
    {12, u"model_652_653s", u"ABB_model_code_12_EnumHelp"},
    {13, u"ttx200_family", u"ABB_model_code_13_EnumHelp"},
    {15, u"model_665", u"ABB_model_code_15_EnumHelp"},
    {16, u"deltapi_kt", u"ABB_model_code_16_EnumHelp"},
    {24, u"magmaster", u"ABB_model_code_24_EnumHelp"},
    {26, u"fv4000_fs4000", u"ABB_model_code_26_EnumHelp"},
    {27, u"fams5400_fam540", u"ABB_model_code_27_EnumHelp"},
    {28, u"fmt500_ig", u"ABB_model_code_28_EnumHelp"},
    {29, u"fsm4000", u"ABB_model_code_29_EnumHelp"},
    {30, u"fex300_500", u"ABB_model_code_30_EnumHelp"},
    {31, u"fef100_fev100", u"ABB_model_code_31_EnumHelp"},
    {33, u"model_2600ph", u"ABB_model_code_33_EnumHelp"},
    {35, u"tb82ph_combined", u"ABB_model_code_35_EnumHelp"},
    {36, u"tb82ec_combined", u"ABB_model_code_36_EnumHelp"},
    {37, u"tb82te_combined", u"ABB_model_code_37_EnumHelp"},
    {38, u"tb82tc_combined", u"ABB_model_code_38_EnumHelp"},
    {39, u"fmtxxx_sensymaster", u"ABB_model_code_39_EnumHelp"},
    {41, u"uft_epa"},
    {42, u"uft_eff"},
    {48, u"apa592ph", u"ABB_model_code_48_EnumHelp"},
    {52, u"az200_300", u"ABB_model_code_52_EnumHelp"},
    {137, u"model_2600t_265xx_20x0tx", u"ABB_model_code_137_EnumHelp"},
    {138, u"model_2600t_267_269_2010tc", u"ABB_model_code_138_EnumHelp"},
    {140, u"model_2600t_261xx", u"ABB_model_code_140_EnumHelp"},
    {141, u"edp300", u"ABB_model_code_141_EnumHelp"},
    {142, u"model_2600t_266mv", u"ABB_model_code_142_EnumHelp"},
    {153, u"fieldkey_nhu200_wl"},
    {6657, u"ksx", u"ABB_model_code_6657_EnumHelp"},
    {6658, u"model_600t", u"ABB_model_code_6658_EnumHelp"},
    {6659, u"model_2600t_268", u"ABB_model_code_6659_EnumHelp"},
    {6660, u"model_2600t_264xxx", u"ABB_model_code_6660_EnumHelp"},
    {6661, u"model_2600t_364", u"ABB_model_code_6661_EnumHelp"},
    {6663, u"model_2600t_266xxx_pdp", u"ABB_model_code_6663_EnumHelp"},
    {6664, u"kst", u"ABB_model_code_6664_EnumHelp"},
    {6665, u"th01", u"ABB_model_code_6665_EnumHelp"},
    {6666, u"model_658t", u"ABB_model_code_6666_EnumHelp"},
    {6667, u"ttx300_family", u"ABB_model_code_6667_EnumHelp"},
    {6668, u"model_652_653s", u"ABB_model_code_6668_EnumHelp"},
    {6669, u"ttx200_family", u"ABB_model_code_6669_EnumHelp"},
    {6671, u"model_665", u"ABB_model_code_6671_EnumHelp"},
    {6672, u"deltapi_kt", u"ABB_model_code_6672_EnumHelp"},
    {6680, u"magmaster", u"ABB_model_code_6680_EnumHelp"},
    {6682, u"fv4000_fs4000", u"ABB_model_code_6682_EnumHelp"},
    {6683, u"fams5400_fam540", u"ABB_model_code_6683_EnumHelp"},
    {6684, u"fmt500_ig", u"ABB_model_code_6684_EnumHelp"},
    {6685, u"fsm4000", u"ABB_model_code_6685_EnumHelp"},
    {6686, u"fex300_500", u"ABB_model_code_6686_EnumHelp"},
    {6687, u"fef100_fev100", u"ABB_model_code_6687_EnumHelp"},
    {6689, u"model_2600ph", u"ABB_model_code_6689_EnumHelp"},
    {6691, u"tb82ph_combined", u"ABB_model_code_6691_EnumHelp"},
    {6692, u"tb82ec_combined", u"ABB_model_code_6692_EnumHelp"},
    {6693, u"tb82te_combined", u"ABB_model_code_6693_EnumHelp"},
    {6694, u"tb82tc_combined", u"ABB_model_code_6694_EnumHelp"},
    {6695, u"fmtxxx_sensymaster", u"ABB_model_code_6695_EnumHelp"},
    {6697, u"uft_epa"},
    {6698, u"uft_eff"},
    {6704, u"apa592ph", u"ABB_model_code_6704_EnumHelp"},
    {6708, u"az200_300", u"ABB_model_code_6708_EnumHelp"},
    {6793, u"model_2600t_265xx_20x0tx", u"ABB_model_code_6793_EnumHelp"},
    {6794, u"model_2600t_267_269_2010tc", u"ABB_model_code_6794_EnumHelp"},
    {6796, u"model_2600t_261xx", u"ABB_model_code_6796_EnumHelp"},
    {6797, u"edp300", u"ABB_model_code_6797_EnumHelp"},
    {6798, u"model_2600t_266mv", u"ABB_model_code_6798_EnumHelp"},
    {6809, u"fieldkey_nhu200_wl"},
};

// Three types fill codes 1 to 3 without a gap, and 29 × 256 = 7424 turns them into 7425 to 7427.
// Code and index still differ by one, since the array starts at 0; the wide half starts at index
// 3.
constexpr CPossibleEnumValue M_System_Co_model_code[] = {
    {1, u"b6u", u"M_System_Co_model_code_1_EnumHelp"},
    {2, u"b3hu", u"M_System_Co_model_code_2_EnumHelp"},
    {3, u"model_27hu", u"M_System_Co_model_code_3_EnumHelp"},
    {7425, u"b6u", u"M_System_Co_model_code_7425_EnumHelp"},
    {7426, u"b3hu", u"M_System_Co_model_code_7426_EnumHelp"},
    {7427, u"model_27hu", u"M_System_Co_model_code_7427_EnumHelp"},
};

// The 1000 and 2000 variants alternate, but not in one fixed order: 2000 comes first at 36/37 and
// 38/39, while 1000 comes first at 41/42. Whether a code is odd or even therefore does not tell
// the series. Wide values add 31 × 256 = 7936, which takes 65 past the round number to 8001, so
// the bare code has to be found by subtraction and not from the decimal digits.
constexpr CPossibleEnumValue micro_motion_model_code[] = {
    {7, u"model_9712_massflo", u"micro_motion_model_code_7_EnumHelp"},
    {20, u"model_9720"},
    {21, u"rtf9739_massflo", u"micro_motion_model_code_21_EnumHelp"},
    {30, u"model_9701", u"micro_motion_model_code_30_EnumHelp"},
    {36, u"mvd_series_2000_config_io", u"micro_motion_model_code_36_EnumHelp"},
    {37, u"mvd_series_1000_config_io", u"micro_motion_model_code_37_EnumHelp"},
    {38, u"mvd_series_2000_is_output", u"micro_motion_model_code_38_EnumHelp"},
    {39, u"mvd_series_1000_is_output", u"micro_motion_model_code_39_EnumHelp"},
    {41, u"mvd_series_1000_analog", u"micro_motion_model_code_41_EnumHelp"},
    {42, u"mvd_series_2000_analog", u"micro_motion_model_code_42_EnumHelp"},
    {52, u"model_2400s_massflo", u"micro_motion_model_code_52_EnumHelp"},
    {58, u"model_2200s_analog", u"micro_motion_model_code_58_EnumHelp"},
    {65, u"mvd_series_3000", u"micro_motion_model_code_65_EnumHelp"},
    {7943, u"model_9712_massflo", u"micro_motion_model_code_7943_EnumHelp"},
    {7956, u"model_9720"},
    {7957, u"rtf9739_massflo", u"micro_motion_model_code_7957_EnumHelp"},
    {7966, u"model_9701", u"micro_motion_model_code_7966_EnumHelp"},
    {7972, u"mvd_series_2000_config_io", u"micro_motion_model_code_7972_EnumHelp"},
    {7973, u"mvd_series_1000_config_io", u"micro_motion_model_code_7973_EnumHelp"},
    {7974, u"mvd_series_2000_is_output", u"micro_motion_model_code_7974_EnumHelp"},
    {7975, u"mvd_series_1000_is_output", u"micro_motion_model_code_7975_EnumHelp"},
    {7977, u"mvd_series_1000_analog", u"micro_motion_model_code_7977_EnumHelp"},
    {7978, u"mvd_series_2000_analog", u"micro_motion_model_code_7978_EnumHelp"},
    {7988, u"model_2400s_massflo", u"micro_motion_model_code_7988_EnumHelp"},
    {7994, u"model_2200s_analog", u"micro_motion_model_code_7994_EnumHelp"},
    {8001, u"mvd_series_3000", u"micro_motion_model_code_8001_EnumHelp"},
};

// Code 2 is absent, and with it 8194, so the codes jump from 1 to 3 and the wide values from 8193
// to 8195. The amount added is 32 × 256 = 8192. The strings at 3 and 4 differ by the digit 2 after
// each of their parts and stand for separate codes.
constexpr CPossibleEnumValue Moore_Industries_model_code[] = {
    {1, u"trz", u"Moore_Industries_model_code_1_EnumHelp"},
    {3, u"thz_tdz", u"Moore_Industries_model_code_3_EnumHelp"},
    {4, u"thz2_tdz2", u"Moore_Industries_model_code_4_EnumHelp"},
    {5, u"htz", u"Moore_Industries_model_code_5_EnumHelp"},
    {6, u"tcm", u"Moore_Industries_model_code_6_EnumHelp"},
    {8193, u"trz", u"Moore_Industries_model_code_8193_EnumHelp"},
    {8195, u"thz_tdz", u"Moore_Industries_model_code_8195_EnumHelp"},
    {8196, u"thz2_tdz2", u"Moore_Industries_model_code_8196_EnumHelp"},
    {8197, u"htz", u"Moore_Industries_model_code_8197_EnumHelp"},
    {8198, u"tcm", u"Moore_Industries_model_code_8198_EnumHelp"},
};

// Three strings have a second variant under a code of its own: model_340a at 1 and model_340a2 at
// 6, model_340b at 2 and model_340b2 at 8, model_344 at 3 and model_344_2 at 9. Of these six only
// model_340a2 has help. The high byte 33 adds 8448, so 13 becomes 8461; 4 and 7 are absent in both
// forms.
constexpr CPossibleEnumValue Moore_Products_model_code[] = {
    {1, u"model_340a"},
    {2, u"model_340b"},
    {3, u"model_344"},
    {5, u"model_330", u"Moore_Products_model_code_5_EnumHelp"},
    {6, u"model_340a2", u"Moore_Products_model_code_6_EnumHelp"},
    {8, u"model_340b2"},
    {9, u"model_344_2"},
    {10, u"model_340s", u"Moore_Products_model_code_10_EnumHelp"},
    {11, u"model_343", u"Moore_Products_model_code_11_EnumHelp"},
    {12, u"model_760d_valvepac"},
    {13, u"model_345", u"Moore_Products_model_code_13_EnumHelp"},
    {8449, u"model_340a"},
    {8450, u"model_340b"},
    {8451, u"model_344"},
    {8453, u"model_330", u"Moore_Products_model_code_8453_EnumHelp"},
    {8454, u"model_340a2", u"Moore_Products_model_code_8454_EnumHelp"},
    {8456, u"model_340b2"},
    {8457, u"model_344_2"},
    {8458, u"model_340s", u"Moore_Products_model_code_8458_EnumHelp"},
    {8459, u"model_343", u"Moore_Products_model_code_8459_EnumHelp"},
    {8460, u"model_760d_valvepac"},
    {8461, u"model_345", u"Moore_Products_model_code_8461_EnumHelp"},
};

// Codes start at 2, so neither 1 nor 9473 is found here. With 37 × 256 = 9472 added, the run 2 to
// 6 becomes 9474 to 9478.
constexpr CPossibleEnumValue Ronan_model_code[] = {
    {2, u"x96d", u"Ronan_model_code_2_EnumHelp"},
    {3, u"x96l", u"Ronan_model_code_3_EnumHelp"},
    {4, u"x96w", u"Ronan_model_code_4_EnumHelp"},
    {5, u"x96ld", u"Ronan_model_code_5_EnumHelp"},
    {6, u"x99md", u"Ronan_model_code_6_EnumHelp"},
    {9474, u"x96d", u"Ronan_model_code_9474_EnumHelp"},
    {9475, u"x96l", u"Ronan_model_code_9475_EnumHelp"},
    {9476, u"x96w", u"Ronan_model_code_9476_EnumHelp"},
    {9477, u"x96ld", u"Ronan_model_code_9477_EnumHelp"},
    {9478, u"x99md", u"Ronan_model_code_9478_EnumHelp"},
};

// Strings have to be compared whole. The string at 1 is model_3051s, and it is also the start of
// those at 6, 68, 73, 74 and 75, so a prefix match would confuse them. TRI_LOOP at 29 is in
// capitals, unlike its neighbours, so case counts too. Wide values add 38 × 256 = 9728: 1 becomes
// 9729 and 128 becomes 9856. The string generic at 128 is also used in HCF_model_code, at 130.
constexpr CPossibleEnumValue rosemount_model_code[] = {
    {1, u"model_3051s"},
    {2, u"model_3044_temp", u"rosemount_model_code_2_EnumHelp"},
    {3, u"model_1151", u"rosemount_model_code_3_EnumHelp"},
    {4, u"magmeter", u"rosemount_model_code_4_EnumHelp"},
    {5, u"model_2001"},
    {6, u"model_3051s_or_3051", u"rosemount_model_code_6_EnumHelp"},
    {11, u"model_3001l_htg"},
    {12, u"mag_hs", u"rosemount_model_code_12_EnumHelp"},
    {13, u"model_3044c_temp", u"rosemount_model_code_13_EnumHelp"},
    {14, u"model_3001c_htg", u"rosemount_model_code_14_EnumHelp"},
    {15, u"model_3051_lp", u"rosemount_model_code_15_EnumHelp"},
    {16, u"vortex", u"rosemount_model_code_16_EnumHelp"},
    {17, u"model_3201_sam", u"rosemount_model_code_17_EnumHelp"},
    {18, u"model_1152"},
    {19, u"model_3202_sam", u"rosemount_model_code_19_EnumHelp"},
    {20, u"model_3001s_htg", u"rosemount_model_code_20_EnumHelp"},
    {21, u"model_3095_ft"},
    {22, u"model_3095_mv", u"rosemount_model_code_22_EnumHelp"},
    {23, u"model_544_temp"},
    {24, u"model_644_temperature", u"rosemount_model_code_24_EnumHelp"},
    {25, u"model_3144p_temperature", u"rosemount_model_code_25_EnumHelp"},
    {26, u"model_3244_temp", u"rosemount_model_code_26_EnumHelp"},
    {27, u"model_3700"},
    {28, u"model_3750", u"rosemount_model_code_28_EnumHelp"},
    {29, u"TRI_LOOP", u"rosemount_model_code_29_EnumHelp"},
    {30, u"model_3095c", u"rosemount_model_code_30_EnumHelp"},
    {31, u"model_3095_mm"},
    {32, u"model_3701"},
    {33, u"model_3300", u"rosemount_model_code_33_EnumHelp"},
    {34, u"model_3702_asu"},
    {35, u"model_2088_smart", u"rosemount_model_code_35_EnumHelp"},
    {36, u"probar", u"rosemount_model_code_36_EnumHelp"},
    {37, u"mass_probar"},
    {38, u"prov"},
    {39, u"model_2090_smart", u"rosemount_model_code_39_EnumHelp"},
    {40, u"probar_uc", u"rosemount_model_code_40_EnumHelp"},
    {41, u"model_2055d"},
    {42, u"model_3095_pv"},
    {45, u"sentry"},
    {47, u"proplate_uc", u"rosemount_model_code_47_EnumHelp"},
    {54, u"model_1810", u"rosemount_model_code_54_EnumHelp"},
    {55, u"model_8712d", u"rosemount_model_code_55_EnumHelp"},
    {56, u"model_4600", u"rosemount_model_code_56_EnumHelp"},
    {58, u"model_8800d", u"rosemount_model_code_58_EnumHelp"},
    {59, u"model_248_temperature", u"rosemount_model_code_59_EnumHelp"},
    {60, u"model_8732", u"rosemount_model_code_60_EnumHelp"},
    {64, u"model_2088_lp", u"rosemount_model_code_64_EnumHelp"},
    {65, u"model_5600_radar_level"},
    {66, u"model_951", u"rosemount_model_code_66_EnumHelp"},
    {67, u"model_5400_radar", u"rosemount_model_code_67_EnumHelp"},
    {68, u"model_3051s_sis", u"rosemount_model_code_68_EnumHelp"},
    {69, u"model_3144p_sis", u"rosemount_model_code_69_EnumHelp"},
    {71, u"model_4500", u"rosemount_model_code_71_EnumHelp"},
    {73, u"model_3051smv_mass", u"rosemount_model_code_73_EnumHelp"},
    {74, u"model_3051s_diag", u"rosemount_model_code_74_EnumHelp"},
    {75, u"model_3051smv", u"rosemount_model_code_75_EnumHelp"},
    {78, u"wireless_gateway"},
    {80, u"model_3100_ultrasonic_level", u"rosemount_model_code_80_EnumHelp"},
    {81, u"model_5300_series", u"rosemount_model_code_81_EnumHelp"},
    {85, u"model_2051", u"rosemount_model_code_85_EnumHelp"},
    {86, u"model_2051_lp", u"rosemount_model_code_86_EnumHelp"},
    {87, u"model_8712e", u"rosemount_model_code_87_EnumHelp"},
    {128, u"generic", u"rosemount_model_code_128_EnumHelp"},
    {9729, u"model_3051s"},
    {9730, u"model_3044_temp", u"rosemount_model_code_9730_EnumHelp"},
    {9731, u"model_1151", u"rosemount_model_code_9731_EnumHelp"},
    {9732, u"magmeter", u"rosemount_model_code_9732_EnumHelp"},
    {9733, u"model_2001"},
    {9734, u"model_3051s_or_3051", u"rosemount_model_code_9734_EnumHelp"},
    {9739, u"model_3001l_htg"},
    {9740, u"mag_hs", u"rosemount_model_code_9740_EnumHelp"},
    {9741, u"model_3044c_temp", u"rosemount_model_code_9741_EnumHelp"},
    {9742, u"model_3001c_htg", u"rosemount_model_code_9742_EnumHelp"},
    {9743, u"model_3051_lp", u"rosemount_model_code_9743_EnumHelp"},
    {9744, u"vortex", u"rosemount_model_code_9744_EnumHelp"},
    {9745, u"model_3201_sam", u"rosemount_model_code_9745_EnumHelp"},
    {9746, u"model_1152"},
    {9747, u"model_3202_sam", u"rosemount_model_code_9747_EnumHelp"},
    {9748, u"model_3001s_htg", u"rosemount_model_code_9748_EnumHelp"},
    {9749, u"model_3095_ft"},
    {9750, u"model_3095_mv", u"rosemount_model_code_9750_EnumHelp"},
    {9751, u"model_544_temp"},
    {9752, u"model_644_temperature", u"rosemount_model_code_9752_EnumHelp"},
    {9753, u"model_3144p_temperature", u"rosemount_model_code_9753_EnumHelp"},
    {9754, u"model_3244_temp", u"rosemount_model_code_9754_EnumHelp"},
    {9755, u"model_3700"},
    {9756, u"model_3750", u"rosemount_model_code_9756_EnumHelp"},
    {9757, u"TRI_LOOP", u"rosemount_model_code_9757_EnumHelp"},
    {9758, u"model_3095c", u"rosemount_model_code_9758_EnumHelp"},
    {9759, u"model_3095_mm"},
    {9760, u"model_3701"},
    {9761, u"model_3300", u"rosemount_model_code_9761_EnumHelp"},
    {9762, u"model_3702_asu"},
    {9763, u"model_2088_smart", u"rosemount_model_code_9763_EnumHelp"},
    {9764, u"probar", u"rosemount_model_code_9764_EnumHelp"},
    {9765, u"mass_probar"},
    {9766, u"prov"},
    {9767, u"model_2090_smart", u"rosemount_model_code_9767_EnumHelp"},
    {9768, u"probar_uc", u"rosemount_model_code_9768_EnumHelp"},
    {9769, u"model_2055d"},
    {9770, u"model_3095_pv"},
    {9773, u"sentry"},
    {9775, u"proplate_uc", u"rosemount_model_code_9775_EnumHelp"},
    {9782, u"model_1810", u"rosemount_model_code_9782_EnumHelp"},
    {9783, u"model_8712d", u"rosemount_model_code_9783_EnumHelp"},
    {9784, u"model_4600", u"rosemount_model_code_9784_EnumHelp"},
    {9786, u"model_8800d", u"rosemount_model_code_9786_EnumHelp"},
    {9787, u"model_248_temperature", u"rosemount_model_code_9787_EnumHelp"},
    {9788, u"model_8732", u"rosemount_model_code_9788_EnumHelp"},
    {9792, u"model_2088_lp", u"rosemount_model_code_9792_EnumHelp"},
    {9793, u"model_5600_radar_level"},
    {9794, u"model_951", u"rosemount_model_code_9794_EnumHelp"},
    {9795, u"model_5400_radar", u"rosemount_model_code_9795_EnumHelp"},
    {9796, u"model_3051s_sis", u"rosemount_model_code_9796_EnumHelp"},
    {9797, u"model_3144p_sis", u"rosemount_model_code_9797_EnumHelp"},
    {9799, u"model_4500", u"rosemount_model_code_9799_EnumHelp"},
    {9801, u"model_3051smv_mass", u"rosemount_model_code_9801_EnumHelp"},
    {9802, u"model_3051s_diag", u"rosemount_model_code_9802_EnumHelp"},
    {9803, u"model_3051smv", u"rosemount_model_code_9803_EnumHelp"},
    {9806, u"wireless_gateway"},
    {9808, u"model_3100_ultrasonic_level", u"rosemount_model_code_9808_EnumHelp"},
    {9809, u"model_5300_series", u"rosemount_model_code_9809_EnumHelp"},
    {9813, u"model_2051", u"rosemount_model_code_9813_EnumHelp"},
    {9814, u"model_2051_lp", u"rosemount_model_code_9814_EnumHelp"},
    {9815, u"model_8712e", u"rosemount_model_code_9815_EnumHelp"},
    {9856, u"generic", u"rosemount_model_code_9856_EnumHelp"},
};

// Zero is a real code here: the bare form is 0, and the wide form 39 × 256 + 0 = 9984 has a low
// byte of 0. Code that takes 0 to mean that no type was given would lose this entry.
// JTec_Associates_model_code starts at 0 in the same way.
constexpr CPossibleEnumValue Peek_Measurement_model_code[] = {
    {0, u"model_900_densitometer", u"Peek_Measurement_model_code_0_EnumHelp"},
    {9984, u"model_900_densitometer", u"Peek_Measurement_model_code_9984_EnumHelp"},
};

// The wide value is 40 × 256 + 1 = 10241. Bare code 1 also opens many other tables, so without its
// high byte it says nothing about which of them applies.
constexpr CPossibleEnumValue Actaris_Neptune_model_code[] = {
    {1, u"nexgen", u"Actaris_Neptune_model_code_1_EnumHelp"},
    {10241, u"nexgen", u"Actaris_Neptune_model_code_10241_EnumHelp"},
};

// Codes run from 1 to 31 with gaps at 8, 9, 14, 17, 20, 27, 28 and 30, and 42 × 256 = 10752
// carries the same gaps to the range 10753 to 10783. Strings starting with sitrans_ also occur in
// Milltronics_model_code, under the high byte 88, so that prefix does not point to this table.
constexpr CPossibleEnumValue Siemens_model_code[] = {
    {1, u"micro_k"},
    {2, u"sitrans_l_level"},
    {3, u"sipan_ph"},
    {4, u"sitrans_f_us", u"Siemens_model_code_4_EnumHelp"},
    {5, u"sipan_lf"},
    {6, u"sipan_o2"},
    {7, u"sitrans_lr", u"Siemens_model_code_7_EnumHelp"},
    {10, u"sitrans_p_hs", u"Siemens_model_code_10_EnumHelp"},
    {11, u"sitrans_p_ds", u"Siemens_model_code_11_EnumHelp"},
    {12, u"sitrans_p_es", u"Siemens_model_code_12_EnumHelp"},
    {13, u"sitrans_p_ms", u"Siemens_model_code_13_EnumHelp"},
    {15, u"km35"},
    {16, u"sitrans_tw", u"Siemens_model_code_16_EnumHelp"},
    {18, u"sitrans_tk_h", u"Siemens_model_code_18_EnumHelp"},
    {19, u"sitrans_th300", u"Siemens_model_code_19_EnumHelp"},
    {21, u"sipart_ps2", u"Siemens_model_code_21_EnumHelp"},
    {22, u"sitrans_f_m", u"Siemens_model_code_22_EnumHelp"},
    {23, u"sitrans_f_va"},
    {24, u"sitrans_fm_mag6000", u"Siemens_model_code_24_EnumHelp"},
    {25, u"sitrans_fc_mass6000", u"Siemens_model_code_25_EnumHelp"},
    {26, u"sitrans_fm_transmag2", u"Siemens_model_code_26_EnumHelp"},
    {29, u"sitrans_p300", u"Siemens_model_code_29_EnumHelp"},
    {31, u"sitrans_tr300", u"Siemens_model_code_31_EnumHelp"},
    {10753, u"micro_k"},
    {10754, u"sitrans_l_level"},
    {10755, u"sipan_ph"},
    {10756, u"sitrans_f_us", u"Siemens_model_code_10756_EnumHelp"},
    {10757, u"sipan_lf"},
    {10758, u"sipan_o2"},
    {10759, u"sitrans_lr", u"Siemens_model_code_10759_EnumHelp"},
    {10762, u"sitrans_p_hs", u"Siemens_model_code_10762_EnumHelp"},
    {10763, u"sitrans_p_ds", u"Siemens_model_code_10763_EnumHelp"},
    {10764, u"sitrans_p_es", u"Siemens_model_code_10764_EnumHelp"},
    {10765, u"sitrans_p_ms", u"Siemens_model_code_10765_EnumHelp"},
    {10767, u"km35"},
    {10768, u"sitrans_tw", u"Siemens_model_code_10768_EnumHelp"},
    {10770, u"sitrans_tk_h", u"Siemens_model_code_10770_EnumHelp"},
    {10771, u"sitrans_th300", u"Siemens_model_code_10771_EnumHelp"},
    {10773, u"sipart_ps2", u"Siemens_model_code_10773_EnumHelp"},
    {10774, u"sitrans_f_m", u"Siemens_model_code_10774_EnumHelp"},
    {10775, u"sitrans_f_va"},
    {10776, u"sitrans_fm_mag6000", u"Siemens_model_code_10776_EnumHelp"},
    {10777, u"sitrans_fc_mass6000", u"Siemens_model_code_10777_EnumHelp"},
    {10778, u"sitrans_fm_transmag2", u"Siemens_model_code_10778_EnumHelp"},
    {10781, u"sitrans_p300", u"Siemens_model_code_10781_EnumHelp"},
    {10783, u"sitrans_tr300", u"Siemens_model_code_10783_EnumHelp"},
};

// A code cannot be worked out from the number in its string: ap3120 is 4 and ap3140 is 5, then
// ap3150 is 6 and ap3170 is 7, so the strings skip where the codes do not. Help exists for the
// first and last type, 2 and 10, and for none between. The wide half adds 44 × 256 = 11264.
constexpr CPossibleEnumValue Toshiba_model_code[] = {
    {2, u"ap3100", u"Toshiba_model_code_2_EnumHelp"},
    {3, u"ap3110"},
    {4, u"ap3120"},
    {5, u"ap3140"},
    {6, u"ap3150"},
    {7, u"ap3170"},
    {8, u"ap3180"},
    {9, u"ap3190"},
    {10, u"lf220", u"Toshiba_model_code_10_EnumHelp"},
    {11266, u"ap3100", u"Toshiba_model_code_11266_EnumHelp"},
    {11267, u"ap3110"},
    {11268, u"ap3120"},
    {11269, u"ap3140"},
    {11270, u"ap3150"},
    {11271, u"ap3170"},
    {11272, u"ap3180"},
    {11273, u"ap3190"},
    {11274, u"lf220", u"Toshiba_model_code_11274_EnumHelp"},
};

// This table is separate from rosemount_model_code despite the shared start of the name. Bare code
// 6 is model_2081ph here and model_3051s_or_3051 there; in the wide form they part, as 46 × 256 +
// 6 = 11782 here and 38 × 256 + 6 = 9734 there. The range ends at 86, or 11862.
constexpr CPossibleEnumValue rosemount_analytical_model_code[] = {
    {6, u"model_2081ph", u"rosemount_analytical_model_code_6_EnumHelp"},
    {7, u"model_2081cond", u"rosemount_analytical_model_code_7_EnumHelp"},
    {10, u"model_2054ph"},
    {11, u"model_2054cond"},
    {12, u"oxymitter4000", u"rosemount_analytical_model_code_12_EnumHelp"},
    {13, u"wc_3000", u"rosemount_analytical_model_code_13_EnumHelp"},
    {14, u"model_3081fg", u"rosemount_analytical_model_code_14_EnumHelp"},
    {15, u"opm2000r", u"rosemount_analytical_model_code_15_EnumHelp"},
    {16, u"ocx4000", u"rosemount_analytical_model_code_16_EnumHelp"},
    {20, u"model_3081ph", u"rosemount_analytical_model_code_20_EnumHelp"},
    {21, u"model_3081c", u"rosemount_analytical_model_code_21_EnumHelp"},
    {22, u"model_3081_81con", u"rosemount_analytical_model_code_22_EnumHelp"},
    {23, u"model_3081_81t", u"rosemount_analytical_model_code_23_EnumHelp"},
    {24, u"model_5081a", u"rosemount_analytical_model_code_24_EnumHelp"},
    {25, u"model_5081ct", u"rosemount_analytical_model_code_25_EnumHelp"},
    {26, u"model_5081ph", u"rosemount_analytical_model_code_26_EnumHelp"},
    {27, u"xmt_a", u"rosemount_analytical_model_code_27_EnumHelp"},
    {28, u"xmt_ct", u"rosemount_analytical_model_code_28_EnumHelp"},
    {29, u"xmt_ph", u"rosemount_analytical_model_code_29_EnumHelp"},
    {30, u"model_5081fg", u"rosemount_analytical_model_code_30_EnumHelp"},
    {31, u"model_6081p_wireless"},
    {32, u"model_6081c_wireless", u"rosemount_analytical_model_code_32_EnumHelp"},
    {43, u"xso2", u"rosemount_analytical_model_code_43_EnumHelp"},
    {80, u"model_54_ph_orp", u"rosemount_analytical_model_code_80_EnumHelp"},
    {81, u"model_54ec", u"rosemount_analytical_model_code_81_EnumHelp"},
    {82, u"model_52e_ph_orp", u"rosemount_analytical_model_code_82_EnumHelp"},
    {83, u"model_54ea", u"rosemount_analytical_model_code_83_EnumHelp"},
    {85, u"model_1056", u"rosemount_analytical_model_code_85_EnumHelp"},
    {86, u"model_56"},
    {11782, u"model_2081ph", u"rosemount_analytical_model_code_11782_EnumHelp"},
    {11783, u"model_2081cond", u"rosemount_analytical_model_code_11783_EnumHelp"},
    {11786, u"model_2054ph"},
    {11787, u"model_2054cond"},
    {11788, u"oxymitter4000", u"rosemount_analytical_model_code_11788_EnumHelp"},
    {11789, u"wc_3000", u"rosemount_analytical_model_code_11789_EnumHelp"},
    {11790, u"model_3081fg", u"rosemount_analytical_model_code_11790_EnumHelp"},
    {11791, u"opm2000r", u"rosemount_analytical_model_code_11791_EnumHelp"},
    {11792, u"ocx4000", u"rosemount_analytical_model_code_11792_EnumHelp"},
    {11796, u"model_3081ph", u"rosemount_analytical_model_code_11796_EnumHelp"},
    {11797, u"model_3081c", u"rosemount_analytical_model_code_11797_EnumHelp"},
    {11798, u"model_3081_81con", u"rosemount_analytical_model_code_11798_EnumHelp"},
    {11799, u"model_3081_81t", u"rosemount_analytical_model_code_11799_EnumHelp"},
    {11800, u"model_5081a", u"rosemount_analytical_model_code_11800_EnumHelp"},
    {11801, u"model_5081ct", u"rosemount_analytical_model_code_11801_EnumHelp"},
    {11802, u"model_5081ph", u"rosemount_analytical_model_code_11802_EnumHelp"},
    {11803, u"xmt_a", u"rosemount_analytical_model_code_11803_EnumHelp"},
    {11804, u"xmt_ct", u"rosemount_analytical_model_code_11804_EnumHelp"},
    {11805, u"xmt_ph", u"rosemount_analytical_model_code_11805_EnumHelp"},
    {11806, u"model_5081fg", u"rosemount_analytical_model_code_11806_EnumHelp"},
    {11807, u"model_6081p_wireless"},
    {11808, u"model_6081c_wireless", u"rosemount_analytical_model_code_11808_EnumHelp"},
    {11819, u"xso2", u"rosemount_analytical_model_code_11819_EnumHelp"},
    {11856, u"model_54_ph_orp", u"rosemount_analytical_model_code_11856_EnumHelp"},
    {11857, u"model_54ec", u"rosemount_analytical_model_code_11857_EnumHelp"},
    {11858, u"model_52e_ph_orp", u"rosemount_analytical_model_code_11858_EnumHelp"},
    {11859, u"model_54ea", u"rosemount_analytical_model_code_11859_EnumHelp"},
    {11861, u"model_1056", u"rosemount_analytical_model_code_11861_EnumHelp"},
    {11862, u"model_56"},
};

// After code 1 comes a run from 60 to 64. Within it mcai at 62 and mca at 64 differ by one letter,
// with another type between them. Adding 47 × 256 = 12032 gives 12033 and then 12092 to 12096.
constexpr CPossibleEnumValue Valmet_Automation_model_code[] = {
    {1, u"psmart", u"Valmet_Automation_model_code_1_EnumHelp"},
    {60, u"smart_pulp", u"Valmet_Automation_model_code_60_EnumHelp"},
    {61, u"smart_lx", u"Valmet_Automation_model_code_61_EnumHelp"},
    {62, u"mcai", u"Valmet_Automation_model_code_62_EnumHelp"},
    {63, u"smart_lc", u"Valmet_Automation_model_code_63_EnumHelp"},
    {64, u"mca", u"Valmet_Automation_model_code_64_EnumHelp"},
    {12033, u"psmart", u"Valmet_Automation_model_code_12033_EnumHelp"},
    {12092, u"smart_pulp", u"Valmet_Automation_model_code_12092_EnumHelp"},
    {12093, u"smart_lx", u"Valmet_Automation_model_code_12093_EnumHelp"},
    {12094, u"mcai", u"Valmet_Automation_model_code_12094_EnumHelp"},
    {12095, u"smart_lc", u"Valmet_Automation_model_code_12095_EnumHelp"},
    {12096, u"mca", u"Valmet_Automation_model_code_12096_EnumHelp"},
};

// Codes 1 to 6 are in use without a gap and become 12289 to 12294 with 48 × 256 = 12288 added. The
// strings with the ending md, at 5 and 6, are types of their own next to logix3200iq at 4 and
// logix520 at 3.
constexpr CPossibleEnumValue Flowserve_model_code[] = {
    {1, u"logix12xx", u"Flowserve_model_code_1_EnumHelp"},
    {2, u"kammer_c2100", u"Flowserve_model_code_2_EnumHelp"},
    {3, u"logix520", u"Flowserve_model_code_3_EnumHelp"},
    {4, u"logix3200iq", u"Flowserve_model_code_4_EnumHelp"},
    {5, u"logix3200md", u"Flowserve_model_code_5_EnumHelp"},
    {6, u"logix520md", u"Flowserve_model_code_6_EnumHelp"},
    {12289, u"logix12xx", u"Flowserve_model_code_12289_EnumHelp"},
    {12290, u"kammer_c2100", u"Flowserve_model_code_12290_EnumHelp"},
    {12291, u"logix520", u"Flowserve_model_code_12291_EnumHelp"},
    {12292, u"logix3200iq", u"Flowserve_model_code_12292_EnumHelp"},
    {12293, u"logix3200md", u"Flowserve_model_code_12293_EnumHelp"},
    {12294, u"logix520md", u"Flowserve_model_code_12294_EnumHelp"},
};

// The high byte 50 adds exactly 12800, so the bare code can be read in the last decimal digits:
// 12801 for 1 and 12846 for 46. That is a chance of this number and does not hold in general; code
// should still divide by 256.
constexpr CPossibleEnumValue Viatran_model_code[] = {
    {1, u"model_970", u"Viatran_model_code_1_EnumHelp"},
    {46, u"va_pressure", u"Viatran_model_code_46_EnumHelp"},
    {12801, u"model_970", u"Viatran_model_code_12801_EnumHelp"},
    {12846, u"va_pressure", u"Viatran_model_code_12846_EnumHelp"},
};

// The string magnew at 1 is joined by magnew_2w at 8 and magnew_4w at 12, three separate types.
// Codes 6, 7 and 9 to 11 are absent. With 54 × 256 = 13824 added, 1 becomes 13825 and 13 becomes
// 13837.
constexpr CPossibleEnumValue Yamatake_model_code[] = {
    {1, u"magnew", u"Yamatake_model_code_1_EnumHelp"},
    {2, u"st3000", u"Yamatake_model_code_2_EnumHelp"},
    {3, u"svp", u"Yamatake_model_code_3_EnumHelp"},
    {4, u"thermoplus_att", u"Yamatake_model_code_4_EnumHelp"},
    {5, u"ptg", u"Yamatake_model_code_5_EnumHelp"},
    {8, u"magnew_2w", u"Yamatake_model_code_8_EnumHelp"},
    {12, u"magnew_4w", u"Yamatake_model_code_12_EnumHelp"},
    {13, u"at9000", u"Yamatake_model_code_13_EnumHelp"},
    {13825, u"magnew", u"Yamatake_model_code_13825_EnumHelp"},
    {13826, u"st3000", u"Yamatake_model_code_13826_EnumHelp"},
    {13827, u"svp", u"Yamatake_model_code_13827_EnumHelp"},
    {13828, u"thermoplus_att", u"Yamatake_model_code_13828_EnumHelp"},
    {13829, u"ptg", u"Yamatake_model_code_13829_EnumHelp"},
    {13832, u"magnew_2w", u"Yamatake_model_code_13832_EnumHelp"},
    {13836, u"magnew_4w", u"Yamatake_model_code_13836_EnumHelp"},
    {13837, u"at9000", u"Yamatake_model_code_13837_EnumHelp"},
};

// The endings ph, sc, isc and do recur in several groups, but in no common order: 88 to 91 run ph,
// sc, isc, do, while 20, 21, 22 and 24 run isc, ph, c, do. An ending can therefore not be derived
// from an offset within a group. Codes 88 to 91 have no help. The wide half adds 55 × 256 = 14080,
// so 91 becomes 14171.
constexpr CPossibleEnumValue Yokogawa_model_code[] = {
    {1, u"yewflo", u"Yokogawa_model_code_1_EnumHelp"},
    {2, u"yt200", u"Yokogawa_model_code_2_EnumHelp"},
    {3, u"unicom", u"Yokogawa_model_code_3_EnumHelp"},
    {4, u"eja", u"Yokogawa_model_code_4_EnumHelp"},
    {5, u"admag_ae", u"Yokogawa_model_code_5_EnumHelp"},
    {6, u"am11", u"Yokogawa_model_code_6_EnumHelp"},
    {8, u"admag_se", u"Yokogawa_model_code_8_EnumHelp"},
    {9, u"yta", u"Yokogawa_model_code_9_EnumHelp"},
    {10, u"yta70e", u"Yokogawa_model_code_10_EnumHelp"},
    {11, u"dyf", u"Yokogawa_model_code_11_EnumHelp"},
    {12, u"zr202", u"Yokogawa_model_code_12_EnumHelp"},
    {13, u"zr402", u"Yokogawa_model_code_13_EnumHelp"},
    {20, u"isc202", u"Yokogawa_model_code_20_EnumHelp"},
    {21, u"ph202", u"Yokogawa_model_code_21_EnumHelp"},
    {22, u"c202", u"Yokogawa_model_code_22_EnumHelp"},
    {24, u"do202", u"Yokogawa_model_code_24_EnumHelp"},
    {39, u"ph150", u"Yokogawa_model_code_39_EnumHelp"},
    {40, u"sc150", u"Yokogawa_model_code_40_EnumHelp"},
    {43, u"ph450", u"Yokogawa_model_code_43_EnumHelp"},
    {44, u"sc450", u"Yokogawa_model_code_44_EnumHelp"},
    {45, u"isc450", u"Yokogawa_model_code_45_EnumHelp"},
    {64, u"rotamass", u"Yokogawa_model_code_64_EnumHelp"},
    {65, u"ramc", u"Yokogawa_model_code_65_EnumHelp"},
    {66, u"rcct_f3", u"Yokogawa_model_code_66_EnumHelp"},
    {80, u"axfa11", u"Yokogawa_model_code_80_EnumHelp"},
    {81, u"ejx", u"Yokogawa_model_code_81_EnumHelp"},
    {82, u"admag_axf_axfa14", u"Yokogawa_model_code_82_EnumHelp"},
    {83, u"av550g", u"Yokogawa_model_code_83_EnumHelp"},
    {84, u"ejx_mv", u"Yokogawa_model_code_84_EnumHelp"},
    {87, u"axr", u"Yokogawa_model_code_87_EnumHelp"},
    {88, u"flxa21_202_ph"},
    {89, u"flxa21_202_sc"},
    {90, u"flxa21_202_isc"},
    {91, u"flxa21_202_do"},
    {14081, u"yewflo", u"Yokogawa_model_code_14081_EnumHelp"},
    {14082, u"yt200", u"Yokogawa_model_code_14082_EnumHelp"},
    {14083, u"unicom", u"Yokogawa_model_code_14083_EnumHelp"},
    {14084, u"eja", u"Yokogawa_model_code_14084_EnumHelp"},
    {14085, u"admag_ae", u"Yokogawa_model_code_14085_EnumHelp"},
    {14086, u"am11", u"Yokogawa_model_code_14086_EnumHelp"},
    {14088, u"admag_se", u"Yokogawa_model_code_14088_EnumHelp"},
    {14089, u"yta", u"Yokogawa_model_code_14089_EnumHelp"},
    {14090, u"yta70e", u"Yokogawa_model_code_14090_EnumHelp"},
    {14091, u"dyf", u"Yokogawa_model_code_14091_EnumHelp"},
    {14092, u"zr202", u"Yokogawa_model_code_14092_EnumHelp"},
    {14093, u"zr402", u"Yokogawa_model_code_14093_EnumHelp"},
    {14100, u"isc202", u"Yokogawa_model_code_14100_EnumHelp"},
    {14101, u"ph202", u"Yokogawa_model_code_14101_EnumHelp"},
    {14102, u"c202", u"Yokogawa_model_code_14102_EnumHelp"},
    {14104, u"do202", u"Yokogawa_model_code_14104_EnumHelp"},
    {14119, u"ph150", u"Yokogawa_model_code_14119_EnumHelp"},
    {14120, u"sc150", u"Yokogawa_model_code_14120_EnumHelp"},
    {14123, u"ph450", u"Yokogawa_model_code_14123_EnumHelp"},
    {14124, u"sc450", u"Yokogawa_model_code_14124_EnumHelp"},
    {14125, u"isc450", u"Yokogawa_model_code_14125_EnumHelp"},
    {14144, u"rotamass", u"Yokogawa_model_code_14144_EnumHelp"},
    {14145, u"ramc", u"Yokogawa_model_code_14145_EnumHelp"},
    {14146, u"rcct_f3", u"Yokogawa_model_code_14146_EnumHelp"},
    {14160, u"axfa11", u"Yokogawa_model_code_14160_EnumHelp"},
    {14161, u"ejx", u"Yokogawa_model_code_14161_EnumHelp"},
    {14162, u"admag_axf_axfa14", u"Yokogawa_model_code_14162_EnumHelp"},
    {14163, u"av550g", u"Yokogawa_model_code_14163_EnumHelp"},
    {14164, u"ejx_mv", u"Yokogawa_model_code_14164_EnumHelp"},
    {14167, u"axr", u"Yokogawa_model_code_14167_EnumHelp"},
    {14168, u"flxa21_202_ph"},
    {14169, u"flxa21_202_sc"},
    {14170, u"flxa21_202_isc"},
    {14171, u"flxa21_202_do"},
};

// The bare code 33 has the description model_3300 both here and in rosemount_model_code, so
// neither code nor string tells the two apart. The wide values do: 59 × 256 + 33 = 15137 here and
// 9761 there. The help strings differ as well, since they start with the table name.
constexpr CPossibleEnumValue Solartron_Mobrey_model_code[] = {
    {19, u"model_4301_pressure", u"Solartron_Mobrey_model_code_19_EnumHelp"},
    {20, u"model_3301"},
    {21, u"msp100", u"Solartron_Mobrey_model_code_21_EnumHelp"},
    {33, u"model_3300", u"Solartron_Mobrey_model_code_33_EnumHelp"},
    {41, u"mlt100", u"Solartron_Mobrey_model_code_41_EnumHelp"},
    {42, u"model_4291"},
    {43, u"msm400"},
    {44, u"msl600"},
    {45, u"mcu900"},
    {46, u"msp900_400", u"Solartron_Mobrey_model_code_46_EnumHelp"},
    {47, u"mrl700", u"Solartron_Mobrey_model_code_47_EnumHelp"},
    {48, u"mrl800"},
    {49, u"mrl850"},
    {15123, u"model_4301_pressure", u"Solartron_Mobrey_model_code_15123_EnumHelp"},
    {15124, u"model_3301"},
    {15125, u"msp100", u"Solartron_Mobrey_model_code_15125_EnumHelp"},
    {15137, u"model_3300", u"Solartron_Mobrey_model_code_15137_EnumHelp"},
    {15145, u"mlt100", u"Solartron_Mobrey_model_code_15145_EnumHelp"},
    {15146, u"model_4291"},
    {15147, u"msm400"},
    {15148, u"msl600"},
    {15149, u"mcu900"},
    {15150, u"msp900_400", u"Solartron_Mobrey_model_code_15150_EnumHelp"},
    {15151, u"mrl700", u"Solartron_Mobrey_model_code_15151_EnumHelp"},
    {15152, u"mrl800"},
    {15153, u"mrl850"},
};

// The string ends in the bare code, and it keeps that ending under the wide value 61 × 256 + 1 =
// 15617. The number in it is thus the low byte and not the full value of the entry.
constexpr CPossibleEnumValue Princo_model_code[] = {
    {1, u"princo_type_1"},
    {15617, u"princo_type_1"},
};

// Six codes from 1 to 6 are followed by 10; 7 to 9 are absent, as are 15879 to 15881. The amount
// added is 62 × 256 = 15872, so 10 becomes 15882.
constexpr CPossibleEnumValue Smar_model_code[] = {
    {1, u"ld301", u"Smar_model_code_1_EnumHelp"},
    {2, u"tt301", u"Smar_model_code_2_EnumHelp"},
    {3, u"fy301", u"Smar_model_code_3_EnumHelp"},
    {4, u"ld291", u"Smar_model_code_4_EnumHelp"},
    {5, u"tp301", u"Smar_model_code_5_EnumHelp"},
    {6, u"dt301", u"Smar_model_code_6_EnumHelp"},
    {10, u"ld400", u"Smar_model_code_10_EnumHelp"},
    {15873, u"ld301", u"Smar_model_code_15873_EnumHelp"},
    {15874, u"tt301", u"Smar_model_code_15874_EnumHelp"},
    {15875, u"fy301", u"Smar_model_code_15875_EnumHelp"},
    {15876, u"ld291", u"Smar_model_code_15876_EnumHelp"},
    {15877, u"tp301", u"Smar_model_code_15877_EnumHelp"},
    {15878, u"dt301", u"Smar_model_code_15878_EnumHelp"},
    {15882, u"ld400", u"Smar_model_code_15882_EnumHelp"},
};

// A different table from Foxboro_model_code, with its own meaning for the same bare codes: 1 is
// tsv175 here and mag2 there. The wide forms are 63 × 256 + 1 = 16129 here and 5121 there.
constexpr CPossibleEnumValue Foxboro_Eckardt_model_code[] = {
    {1, u"tsv175", u"Foxboro_Eckardt_model_code_1_EnumHelp"},
    {2, u"dmu130", u"Foxboro_Eckardt_model_code_2_EnumHelp"},
    {3, u"ti_rtt20", u"Foxboro_Eckardt_model_code_3_EnumHelp"},
    {4, u"srd991", u"Foxboro_Eckardt_model_code_4_EnumHelp"},
    {5, u"dmu140", u"Foxboro_Eckardt_model_code_5_EnumHelp"},
    {6, u"srd960", u"Foxboro_Eckardt_model_code_6_EnumHelp"},
    {16129, u"tsv175", u"Foxboro_Eckardt_model_code_16129_EnumHelp"},
    {16130, u"dmu130", u"Foxboro_Eckardt_model_code_16130_EnumHelp"},
    {16131, u"ti_rtt20", u"Foxboro_Eckardt_model_code_16131_EnumHelp"},
    {16132, u"srd991", u"Foxboro_Eckardt_model_code_16132_EnumHelp"},
    {16133, u"dmu140", u"Foxboro_Eckardt_model_code_16133_EnumHelp"},
    {16134, u"srd960", u"Foxboro_Eckardt_model_code_16134_EnumHelp"},
};

// The high byte 64 adds 16384, so 21 becomes 16405 and 34 becomes 16418. None of the four entries
// has a help string.
constexpr CPossibleEnumValue Measurement_Technology_model_code[] = {
    {21, u"mtl4841_multiplexer"},
    {34, u"mtl8512_multiplexer"},
    {16405, u"mtl4841_multiplexer"},
    {16418, u"mtl8512_multiplexer"},
};

// Both bare codes lie above 127 and so must be widened as unsigned bytes: 66 × 256 = 16896, and
// adding 239 and 249 gives 17135 and 17145.
constexpr CPossibleEnumValue Samson_model_code[] = {
    {239, u"model_373x_3", u"Samson_model_code_239_EnumHelp"},
    {249, u"model_3780", u"Samson_model_code_249_EnumHelp"},
    {17135, u"model_373x_3", u"Samson_model_code_17135_EnumHelp"},
    {17145, u"model_3780", u"Samson_model_code_17145_EnumHelp"},
};

// Bare code 238 also stands in other tables, for example in Samson's neighbour Krohne_model_code
// and in Wika_model_code, with other strings. The wide value 67 × 256 + 238 = 17390 occurs in this
// table alone.
constexpr CPossibleEnumValue Sparling_Instruments_model_code[] = {
    {238, u"fm6xx", u"Sparling_Instruments_model_code_238_EnumHelp"},
    {17390, u"fm6xx", u"Sparling_Instruments_model_code_17390_EnumHelp"},
};

// Codes run from 210 to 249, with gaps at 214 to 216, 218, 220, 223 to 225 and 241. The numbers in
// the ifc strings do not follow them: ifc110 is 243, ifc090 is 244, ifc010 is 246 and ifc080 is
// 248. The strings esk2a at 226 and esk_ii at 242 look alike but are separate types. Wide values
// add 69 × 256 = 17664, from 17874 to 17913.
constexpr CPossibleEnumValue Krohne_model_code[] = {
    {210, u"ufc400"},
    {211, u"tt51c_rx"},
    {212, u"gfc300_steam"},
    {213, u"gfc300_gas"},
    {217, u"ifc100", u"Krohne_model_code_217_EnumHelp"},
    {219, u"tt50cr", u"Krohne_model_code_219_EnumHelp"},
    {221, u"mfc300", u"Krohne_model_code_221_EnumHelp"},
    {222, u"vfc070", u"Krohne_model_code_222_EnumHelp"},
    {226, u"esk2a", u"Krohne_model_code_226_EnumHelp"},
    {227, u"ifc300", u"Krohne_model_code_227_EnumHelp"},
    {228, u"optiflex1300c", u"Krohne_model_code_228_EnumHelp"},
    {229, u"optiwave7300c", u"Krohne_model_code_229_EnumHelp"},
    {230, u"mbe", u"Krohne_model_code_230_EnumHelp"},
    {231, u"ufc030", u"Krohne_model_code_231_EnumHelp"},
    {232, u"mfc05x", u"Krohne_model_code_232_EnumHelp"},
    {233, u"ifc040", u"Krohne_model_code_233_EnumHelp"},
    {234, u"m10", u"Krohne_model_code_234_EnumHelp"},
    {235, u"ifc210"},
    {236, u"bm102", u"Krohne_model_code_236_EnumHelp"},
    {237, u"vfm31", u"Krohne_model_code_237_EnumHelp"},
    {238, u"bm100", u"Krohne_model_code_238_EnumHelp"},
    {239, u"ifc020"},
    {240, u"vfm1091"},
    {242, u"esk_ii", u"Krohne_model_code_242_EnumHelp"},
    {243, u"ifc110", u"Krohne_model_code_243_EnumHelp"},
    {244, u"ifc090", u"Krohne_model_code_244_EnumHelp"},
    {245, u"ufc500", u"Krohne_model_code_245_EnumHelp"},
    {246, u"ifc010"},
    {247, u"mfc08x", u"Krohne_model_code_247_EnumHelp"},
    {248, u"ifc080", u"Krohne_model_code_248_EnumHelp"},
    {249, u"bm70", u"Krohne_model_code_249_EnumHelp"},
    {17874, u"ufc400"},
    {17875, u"tt51c_rx"},
    {17876, u"gfc300_steam"},
    {17877, u"gfc300_gas"},
    {17881, u"ifc100", u"Krohne_model_code_17881_EnumHelp"},
    {17883, u"tt50cr", u"Krohne_model_code_17883_EnumHelp"},
    {17885, u"mfc300", u"Krohne_model_code_17885_EnumHelp"},
    {17886, u"vfc070", u"Krohne_model_code_17886_EnumHelp"},
    {17890, u"esk2a", u"Krohne_model_code_17890_EnumHelp"},
    {17891, u"ifc300", u"Krohne_model_code_17891_EnumHelp"},
    {17892, u"optiflex1300c", u"Krohne_model_code_17892_EnumHelp"},
    {17893, u"optiwave7300c", u"Krohne_model_code_17893_EnumHelp"},
    {17894, u"mbe", u"Krohne_model_code_17894_EnumHelp"},
    {17895, u"ufc030", u"Krohne_model_code_17895_EnumHelp"},
    {17896, u"mfc05x", u"Krohne_model_code_17896_EnumHelp"},
    {17897, u"ifc040", u"Krohne_model_code_17897_EnumHelp"},
    {17898, u"m10", u"Krohne_model_code_17898_EnumHelp"},
    {17899, u"ifc210"},
    {17900, u"bm102", u"Krohne_model_code_17900_EnumHelp"},
    {17901, u"vfm31", u"Krohne_model_code_17901_EnumHelp"},
    {17902, u"bm100", u"Krohne_model_code_17902_EnumHelp"},
    {17903, u"ifc020"},
    {17904, u"vfm1091"},
    {17906, u"esk_ii", u"Krohne_model_code_17906_EnumHelp"},
    {17907, u"ifc110", u"Krohne_model_code_17907_EnumHelp"},
    {17908, u"ifc090", u"Krohne_model_code_17908_EnumHelp"},
    {17909, u"ufc500", u"Krohne_model_code_17909_EnumHelp"},
    {17910, u"ifc010"},
    {17911, u"mfc08x", u"Krohne_model_code_17911_EnumHelp"},
    {17912, u"ifc080", u"Krohne_model_code_17912_EnumHelp"},
    {17913, u"bm70", u"Krohne_model_code_17913_EnumHelp"},
};

// The three variants stand three codes apart, at 233, 236 and 239, and stay so in the wide form:
// 71 × 256 = 18176 gives 18409, 18412 and 18415. The codes between them are not in use here.
constexpr CPossibleEnumValue Druck_model_code[] = {
    {233, u"rtx1000h_gauge", u"Druck_model_code_233_EnumHelp"},
    {236, u"rtx1000h_sg", u"Druck_model_code_236_EnumHelp"},
    {239, u"rtx1000h_abs", u"Druck_model_code_239_EnumHelp"},
    {18409, u"rtx1000h_gauge", u"Druck_model_code_18409_EnumHelp"},
    {18412, u"rtx1000h_sg", u"Druck_model_code_18412_EnumHelp"},
    {18415, u"rtx1000h_abs", u"Druck_model_code_18415_EnumHelp"},
};

// The last letter falls while the code rises: mux2700f is 237 and mux2700e is 238. A string
// mux2700g stands in PEPPERL_FUCHS_model_code at 230 instead. The wide values are 73 × 256 = 18688
// higher, from 18923 to 18926, and no entry has help.
constexpr CPossibleEnumValue Elcon_Instruments_model_code[] = {
    {235, u"ao895"},
    {236, u"ai895"},
    {237, u"mux2700f"},
    {238, u"mux2700e"},
    {18923, u"ao895"},
    {18924, u"ai895"},
    {18925, u"mux2700f"},
    {18926, u"mux2700e"},
};

// The description smartcal is 2 here and 1 in Tyco_Valve_Controls_model_code, so a change to that
// string touches both tables. The wide form adds 77 × 256 = 19712, giving 19713 to 19716.
constexpr CPossibleEnumValue Westlock_Controls_model_code[] = {
    {1, u"icot", u"Westlock_Controls_model_code_1_EnumHelp"},
    {2, u"smartcal", u"Westlock_Controls_model_code_2_EnumHelp"},
    {3, u"depic", u"Westlock_Controls_model_code_3_EnumHelp"},
    {4, u"depic_esd", u"Westlock_Controls_model_code_4_EnumHelp"},
    {19713, u"icot", u"Westlock_Controls_model_code_19713_EnumHelp"},
    {19714, u"smartcal", u"Westlock_Controls_model_code_19714_EnumHelp"},
    {19715, u"depic", u"Westlock_Controls_model_code_19715_EnumHelp"},
    {19716, u"depic_esd", u"Westlock_Controls_model_code_19716_EnumHelp"},
};

// The wide values 19970 and 20203 look unrelated in decimal, yet both have the high byte 78: 19968
// + 2 and 19968 + 235. A test on leading decimal digits would part them.
constexpr CPossibleEnumValue Drexelbrook_model_code[] = {
    {2, u"universal_iii", u"Drexelbrook_model_code_2_EnumHelp"},
    {235, u"usonic", u"Drexelbrook_model_code_235_EnumHelp"},
    {19970, u"universal_iii", u"Drexelbrook_model_code_19970_EnumHelp"},
    {20203, u"usonic", u"Drexelbrook_model_code_20203_EnumHelp"},
};

// Adds 79 × 256 = 20224, so 237 becomes 20461 and 239 becomes 20463. The string model_5600 is not
// the same as model_5600_radar_level in rosemount_model_code, which is one more reason to match
// whole strings.
constexpr CPossibleEnumValue Saab_Tank_Control_model_code[] = {
    {237, u"model_5600", u"Saab_Tank_Control_model_code_237_EnumHelp"},
    {239, u"tankradar_pro", u"Saab_Tank_Control_model_code_239_EnumHelp"},
    {20461, u"model_5600", u"Saab_Tank_Control_model_code_20461_EnumHelp"},
    {20463, u"tankradar_pro", u"Saab_Tank_Control_model_code_20463_EnumHelp"},
};

// Strings with a final s lie eight codes below the ones without it: m4as is 114 and m4a is 122,
// m4bs 115 and m4b 123, m5as 118 and m5a 126, m5bs 119 and m5b 127. The entry for m3, at 120, has
// no such partner. The wide values add 80 × 256 = 20480, from 20583 to 20683, and none of the
// types has help.
constexpr CPossibleEnumValue KTEK_model_code[] = {
    {103, u"spm100_level"},
    {114, u"at100_200_m4as"},
    {115, u"at100_200_m4bs"},
    {118, u"at100_200_m5as"},
    {119, u"at100_200_m5bs"},
    {120, u"at100_200_m3"},
    {122, u"at100_200_m4a"},
    {123, u"at100_200_m4b"},
    {126, u"at100_200_m5a"},
    {127, u"at100_200_m5b"},
    {152, u"mt2000_microwave_level"},
    {203, u"spm200_level"},
    {20583, u"spm100_level"},
    {20594, u"at100_200_m4as"},
    {20595, u"at100_200_m4bs"},
    {20598, u"at100_200_m5as"},
    {20599, u"at100_200_m5bs"},
    {20600, u"at100_200_m3"},
    {20602, u"at100_200_m4a"},
    {20603, u"at100_200_m4b"},
    {20606, u"at100_200_m5a"},
    {20607, u"at100_200_m5b"},
    {20632, u"mt2000_microwave_level"},
    {20683, u"spm200_level"},
};

// The odd codes 233, 235 and 237 are followed by 247. With 82 × 256 = 20992 added they become
// 21225, 21227, 21229 and 21239. Three of the four strings start with polytron, so the rest of the
// string matters.
constexpr CPossibleEnumValue Draeger_model_code[] = {
    {233, u"pir7000", u"Draeger_model_code_233_EnumHelp"},
    {235, u"polytron7000", u"Draeger_model_code_235_EnumHelp"},
    {237, u"polytron_ir", u"Draeger_model_code_237_EnumHelp"},
    {247, u"polytron2", u"Draeger_model_code_247_EnumHelp"},
    {21225, u"pir7000", u"Draeger_model_code_21225_EnumHelp"},
    {21227, u"polytron7000", u"Draeger_model_code_21227_EnumHelp"},
    {21229, u"polytron_ir", u"Draeger_model_code_21229_EnumHelp"},
    {21239, u"polytron2", u"Draeger_model_code_21239_EnumHelp"},
};

// The codes 248 and 249 are near the top of a byte, yet the wide form stays within its block: 84 ×
// 256 = 21504 gives 21752 and 21753, and even 255 would give 21759, one below the start of the
// next block.
constexpr CPossibleEnumValue Meridian_model_code[] = {
    {248, u"msp2002", u"Meridian_model_code_248_EnumHelp"},
    {249, u"mst9500", u"Meridian_model_code_249_EnumHelp"},
    {21752, u"msp2002", u"Meridian_model_code_21752_EnumHelp"},
    {21753, u"mst9500", u"Meridian_model_code_21753_EnumHelp"},
};

// Its block starts at 85 × 256 = 21760, directly after the one of Meridian_model_code, and 222
// becomes 21982. Blocks of 256 cannot overlap as long as the bare code fits in one byte.
constexpr CPossibleEnumValue BTG_model_code[] = {
    {222, u"hcm8000", u"BTG_model_code_222_EnumHelp"},
    {21982, u"hcm8000", u"BTG_model_code_21982_EnumHelp"},
};

// Codes 226 to 239 are all in use, so the fourteen types map to 22242 through 22255 with 86 × 256
// = 22016 added. The variants of one string run against the codes: eclipse_705 is 238,
// eclipse_705_2x is 235 and eclipse_705_3x is 229. The types at 234 and 236 lie between them and
// have other numbers.
constexpr CPossibleEnumValue Magnetrol_model_code[] = {
    {226, u"model_r82", u"Magnetrol_model_code_226_EnumHelp"},
    {227, u"digital_e3_modulevel", u"Magnetrol_model_code_227_EnumHelp"},
    {228, u"echotel_355", u"Magnetrol_model_code_228_EnumHelp"},
    {229, u"eclipse_705_3x", u"Magnetrol_model_code_229_EnumHelp"},
    {230, u"pulsar_r05_r95", u"Magnetrol_model_code_230_EnumHelp"},
    {231, u"horizon_704", u"Magnetrol_model_code_231_EnumHelp"},
    {232, u"enhanced_jupiter", u"Magnetrol_model_code_232_EnumHelp"},
    {233, u"thermatel_ta2", u"Magnetrol_model_code_233_EnumHelp"},
    {234, u"eclipse_707", u"Magnetrol_model_code_234_EnumHelp"},
    {235, u"eclipse_705_2x", u"Magnetrol_model_code_235_EnumHelp"},
    {236, u"eclipse_708", u"Magnetrol_model_code_236_EnumHelp"},
    {237, u"kotron_805", u"Magnetrol_model_code_237_EnumHelp"},
    {238, u"eclipse_705", u"Magnetrol_model_code_238_EnumHelp"},
    {239, u"smart_ez_modulevel", u"Magnetrol_model_code_239_EnumHelp"},
    {22242, u"model_r82", u"Magnetrol_model_code_22242_EnumHelp"},
    {22243, u"digital_e3_modulevel", u"Magnetrol_model_code_22243_EnumHelp"},
    {22244, u"echotel_355", u"Magnetrol_model_code_22244_EnumHelp"},
    {22245, u"eclipse_705_3x", u"Magnetrol_model_code_22245_EnumHelp"},
    {22246, u"pulsar_r05_r95", u"Magnetrol_model_code_22246_EnumHelp"},
    {22247, u"horizon_704", u"Magnetrol_model_code_22247_EnumHelp"},
    {22248, u"enhanced_jupiter", u"Magnetrol_model_code_22248_EnumHelp"},
    {22249, u"thermatel_ta2", u"Magnetrol_model_code_22249_EnumHelp"},
    {22250, u"eclipse_707", u"Magnetrol_model_code_22250_EnumHelp"},
    {22251, u"eclipse_705_2x", u"Magnetrol_model_code_22251_EnumHelp"},
    {22252, u"eclipse_708", u"Magnetrol_model_code_22252_EnumHelp"},
    {22253, u"kotron_805", u"Magnetrol_model_code_22253_EnumHelp"},
    {22254, u"eclipse_705", u"Magnetrol_model_code_22254_EnumHelp"},
    {22255, u"smart_ez_modulevel", u"Magnetrol_model_code_22255_EnumHelp"},
};

// The shorter string has the higher code: nd820t is 238 and nd820 is 239. One code can also cover
// two names, as nd9000h_nd9100h does at 229. The high byte 87 adds 22272, so the wide values run
// from 22500 to 22511.
constexpr CPossibleEnumValue Metso_Automation_model_code[] = {
    {228, u"nd9100ht", u"Metso_Automation_model_code_228_EnumHelp"},
    {229, u"nd9000h_nd9100h", u"Metso_Automation_model_code_229_EnumHelp"},
    {235, u"valvguard", u"Metso_Automation_model_code_235_EnumHelp"},
    {238, u"nd820t", u"Metso_Automation_model_code_238_EnumHelp"},
    {239, u"nd820", u"Metso_Automation_model_code_239_EnumHelp"},
    {22500, u"nd9100ht", u"Metso_Automation_model_code_22500_EnumHelp"},
    {22501, u"nd9000h_nd9100h", u"Metso_Automation_model_code_22501_EnumHelp"},
    {22507, u"valvguard", u"Metso_Automation_model_code_22507_EnumHelp"},
    {22510, u"nd820t", u"Metso_Automation_model_code_22510_EnumHelp"},
    {22511, u"nd820", u"Metso_Automation_model_code_22511_EnumHelp"},
};

// The strings lr200 at 202 and sitrans_lr200 at 214 are two entries, so the prefix must not be
// dropped when strings are compared. The codes 203, 208, 210, 213 and 215 are absent. Wide values
// add 88 × 256 = 22528, from 22728 for 200 to 22744 for 216, and the type at 216 is the one
// without help.
constexpr CPossibleEnumValue Milltronics_model_code[] = {
    {200, u"model_86x_probe", u"Milltronics_model_code_200_EnumHelp"},
    {201, u"sitrans_lr300", u"Milltronics_model_code_201_EnumHelp"},
    {202, u"lr200", u"Milltronics_model_code_202_EnumHelp"},
    {204, u"sitrans_lr400", u"Milltronics_model_code_204_EnumHelp"},
    {205, u"sitrans_probe_lu_6m", u"Milltronics_model_code_205_EnumHelp"},
    {206, u"sitrans_probe_lu_12m", u"Milltronics_model_code_206_EnumHelp"},
    {207, u"sitrans_probe_lr", u"Milltronics_model_code_207_EnumHelp"},
    {209, u"sitrans_lr250", u"Milltronics_model_code_209_EnumHelp"},
    {211, u"sitrans_lr460", u"Milltronics_model_code_211_EnumHelp"},
    {212, u"sitrans_lr260", u"Milltronics_model_code_212_EnumHelp"},
    {214, u"sitrans_lr200", u"Milltronics_model_code_214_EnumHelp"},
    {216, u"milltronics_type_216"},
    {22728, u"model_86x_probe", u"Milltronics_model_code_22728_EnumHelp"},
    {22729, u"sitrans_lr300", u"Milltronics_model_code_22729_EnumHelp"},
    {22730, u"lr200", u"Milltronics_model_code_22730_EnumHelp"},
    {22732, u"sitrans_lr400", u"Milltronics_model_code_22732_EnumHelp"},
    {22733, u"sitrans_probe_lu_6m", u"Milltronics_model_code_22733_EnumHelp"},
    {22734, u"sitrans_probe_lu_12m", u"Milltronics_model_code_22734_EnumHelp"},
    {22735, u"sitrans_probe_lr", u"Milltronics_model_code_22735_EnumHelp"},
    {22737, u"sitrans_lr250", u"Milltronics_model_code_22737_EnumHelp"},
    {22739, u"sitrans_lr460", u"Milltronics_model_code_22739_EnumHelp"},
    {22740, u"sitrans_lr260", u"Milltronics_model_code_22740_EnumHelp"},
    {22742, u"sitrans_lr200", u"Milltronics_model_code_22742_EnumHelp"},
    {22744, u"milltronics_type_216"},
};

// The wide value is 90 × 256 + 200 = 23240. The help strings contain the long table name in full,
// so a new name for the table does not carry over to them by itself.
constexpr CPossibleEnumValue Anderson_Instrument_Company_model_code[] = {
    {200, u"andrsn1", u"Anderson_Instrument_Company_model_code_200_EnumHelp"},
    {23240, u"andrsn1", u"Anderson_Instrument_Company_model_code_23240_EnumHelp"},
};

// The type at 235 has no help in either form, while the one at 239 has it in both. With 91 × 256 =
// 23296 added, the wide values are 23531 and 23535.
constexpr CPossibleEnumValue Inor_model_code[] = {
    {235, u"ipaq_c520_r520x"},
    {239, u"meso_l", u"Inor_model_code_239_EnumHelp"},
    {23531, u"ipaq_c520_r520x"},
    {23535, u"meso_l", u"Inor_model_code_23535_EnumHelp"},
};

// Uses the bare code 200, as Anderson_Instrument_Company_model_code does. The high byte 92 against
// 90 sets the two apart by 512: 23752 here and 23240 there.
constexpr CPossibleEnumValue Robertshaw_model_code[] = {
    {200, u"excalibur7000", u"Robertshaw_model_code_200_EnumHelp"},
    {23752, u"excalibur7000", u"Robertshaw_model_code_23752_EnumHelp"},
};

// The sixteen codes 224 to 239 are all in use, so the high half of the bare code is the same for
// all of them and the low half runs from 0 to 15. Adding 93 × 256 = 23808 gives 24032 to 24047.
// Plain strings and their variants are not side by side: luc is 235 and luc_mm 229, barcon is 238
// and barcon_m 234. Help exists for 228 and its twin 24036 alone.
constexpr CPossibleEnumValue PEPPERL_FUCHS_model_code[] = {
    {224, u"wha_gw"},
    {225, u"wha_adp"},
    {226, u"wha_ut"},
    {227, u"wha_rpt"},
    {228, u"corrtran", u"PEPPERL_FUCHS_model_code_228_EnumHelp"},
    {229, u"luc_mm"},
    {230, u"mux2700g"},
    {231, u"rsd_uo_ex8h"},
    {232, u"rsd_ci_ex8h"},
    {233, u"ksd2_gw2_pro"},
    {234, u"barcon_m"},
    {235, u"luc"},
    {236, u"pulscon"},
    {237, u"pulscon_2"},
    {238, u"barcon"},
    {239, u"kfd2_hmm_16"},
    {24032, u"wha_gw"},
    {24033, u"wha_adp"},
    {24034, u"wha_ut"},
    {24035, u"wha_rpt"},
    {24036, u"corrtran", u"PEPPERL_FUCHS_model_code_24036_EnumHelp"},
    {24037, u"luc_mm"},
    {24038, u"mux2700g"},
    {24039, u"rsd_uo_ex8h"},
    {24040, u"rsd_ci_ex8h"},
    {24041, u"ksd2_gw2_pro"},
    {24042, u"barcon_m"},
    {24043, u"luc"},
    {24044, u"pulscon"},
    {24045, u"pulscon_2"},
    {24046, u"barcon"},
    {24047, u"kfd2_hmm_16"},
};

// The strings end in the bare code, 238 or 239, and keep that ending at 24302 and 24303. The
// amount added is 94 × 256 = 24064.
constexpr CPossibleEnumValue Accutech_model_code[] = {
    {238, u"accutech_type_238", u"Accutech_model_code_238_EnumHelp"},
    {239, u"accutech_type_239", u"Accutech_model_code_239_EnumHelp"},
    {24302, u"accutech_type_238", u"Accutech_model_code_24302_EnumHelp"},
    {24303, u"accutech_type_239", u"Accutech_model_code_24303_EnumHelp"},
};

// Two strings end in _hrt and differ before that: flexbar_hrt at 238 and flextop_hrt at 239. The
// high byte 96 adds 24576, so 237 to 239 become 24813 to 24815.
constexpr CPossibleEnumValue Bourdon_Haenni_model_code[] = {
    {237, u"flexbar3501", u"Bourdon_Haenni_model_code_237_EnumHelp"},
    {238, u"flexbar_hrt", u"Bourdon_Haenni_model_code_238_EnumHelp"},
    {239, u"flextop_hrt", u"Bourdon_Haenni_model_code_239_EnumHelp"},
    {24813, u"flexbar3501", u"Bourdon_Haenni_model_code_24813_EnumHelp"},
    {24814, u"flexbar_hrt", u"Bourdon_Haenni_model_code_24814_EnumHelp"},
    {24815, u"flextop_hrt", u"Bourdon_Haenni_model_code_24815_EnumHelp"},
};

// Two groups of four codes stand side by side, but an offset of four does not lead to the matching
// ending: 228 to 231 run condi, cond, oxy, ph, and 232 to 235 run con, oxy, cond, ph. The endings
// con and cond differ by one letter and are separate types. Wide values add 97 × 256 = 24832, from
// 25060 to 25067.
constexpr CPossibleEnumValue Knick_model_code[] = {
    {228, u"stratos_pro_a201_condi", u"Knick_model_code_228_EnumHelp"},
    {229, u"stratos_pro_a201_cond", u"Knick_model_code_229_EnumHelp"},
    {230, u"stratos_pro_a201_oxy", u"Knick_model_code_230_EnumHelp"},
    {231, u"stratos_pro_a201_ph", u"Knick_model_code_231_EnumHelp"},
    {232, u"stratos2211_con", u"Knick_model_code_232_EnumHelp"},
    {233, u"stratos2211_oxy", u"Knick_model_code_233_EnumHelp"},
    {234, u"stratos2211_cond", u"Knick_model_code_234_EnumHelp"},
    {235, u"stratos2211_ph", u"Knick_model_code_235_EnumHelp"},
    {25060, u"stratos_pro_a201_condi", u"Knick_model_code_25060_EnumHelp"},
    {25061, u"stratos_pro_a201_cond", u"Knick_model_code_25061_EnumHelp"},
    {25062, u"stratos_pro_a201_oxy", u"Knick_model_code_25062_EnumHelp"},
    {25063, u"stratos_pro_a201_ph", u"Knick_model_code_25063_EnumHelp"},
    {25064, u"stratos2211_con", u"Knick_model_code_25064_EnumHelp"},
    {25065, u"stratos2211_oxy", u"Knick_model_code_25065_EnumHelp"},
    {25066, u"stratos2211_cond", u"Knick_model_code_25066_EnumHelp"},
    {25067, u"stratos2211_ph", u"Knick_model_code_25067_EnumHelp"},
};

// Names fall while codes rise: vegapuls68 is 214 and vegapuls61 is 220. The step is not even,
// since 65 at 217 is followed by 63 at 218. At 212 and 213 the two strings differ only by the
// ending _sil. Adding 98 × 256 = 25088 gives 25296 to 25308 without a gap, and no entry has help.
constexpr CPossibleEnumValue VEGA_model_code[] = {
    {208, u"minitrac33_sil"},
    {209, u"minitrac32_sil"},
    {210, u"minitrac31_sil"},
    {211, u"solitrac31_sil"},
    {212, u"vegaflex80_series_sil"},
    {213, u"vegaflex80_series"},
    {214, u"vegapuls68_plicsplus"},
    {215, u"vegapuls67_plicsplus"},
    {216, u"vegapuls66_plicsplus"},
    {217, u"vegapuls65_plicsplus"},
    {218, u"vegapuls63_plicsplus"},
    {219, u"vegapuls62_plicsplus"},
    {220, u"vegapuls61_plicsplus"},
    {25296, u"minitrac33_sil"},
    {25297, u"minitrac32_sil"},
    {25298, u"minitrac31_sil"},
    {25299, u"solitrac31_sil"},
    {25300, u"vegaflex80_series_sil"},
    {25301, u"vegaflex80_series"},
    {25302, u"vegapuls68_plicsplus"},
    {25303, u"vegapuls67_plicsplus"},
    {25304, u"vegapuls66_plicsplus"},
    {25305, u"vegapuls65_plicsplus"},
    {25306, u"vegapuls63_plicsplus"},
    {25307, u"vegapuls62_plicsplus"},
    {25308, u"vegapuls61_plicsplus"},
};

// The wide value is 99 × 256 + 237 = 25581. Its bare form 237 is shared with several other tables,
// where it stands for other strings.
constexpr CPossibleEnumValue MTS_SYS_CORPS_model_code[] = {
    {237, u"m_series", u"MTS_SYS_CORPS_model_code_237_EnumHelp"},
    {25581, u"m_series", u"MTS_SYS_CORPS_model_code_25581_EnumHelp"},
};

// High byte and lowest bare code are both 100, so 25700 reads the same with its bytes swapped, and
// a mistake in byte order stays hidden there. The next value shows it: 25701 is 100 × 256 + 101,
// and swapped it becomes 25956, which is the first wide value of Masoneilan_model_code. The range
// ends at 123, or 25723.
constexpr CPossibleEnumValue Oval_model_code[] = {
    {100, u"ultra_oval", u"Oval_model_code_100_EnumHelp"},
    {101, u"ex_delta", u"Oval_model_code_101_EnumHelp"},
    {110, u"model_9401_massflo", u"Oval_model_code_110_EnumHelp"},
    {111, u"model_9801_massflo", u"Oval_model_code_111_EnumHelp"},
    {112, u"model_9201_massflo", u"Oval_model_code_112_EnumHelp"},
    {123, u"model_9431_massflo", u"Oval_model_code_123_EnumHelp"},
    {25700, u"ultra_oval", u"Oval_model_code_25700_EnumHelp"},
    {25701, u"ex_delta", u"Oval_model_code_25701_EnumHelp"},
    {25710, u"model_9401_massflo", u"Oval_model_code_25710_EnumHelp"},
    {25711, u"model_9801_massflo", u"Oval_model_code_25711_EnumHelp"},
    {25712, u"model_9201_massflo", u"Oval_model_code_25712_EnumHelp"},
    {25723, u"model_9431_massflo", u"Oval_model_code_25723_EnumHelp"},
};

// The strings write the number in two ways: svi2 is 201, while svi_ii_ap is 202 and svi_ii_esd is
// 203, so a search for one spelling misses the others. With 101 × 256 = 25856 added, 100 becomes
// 25956 and 200 becomes 26056.
constexpr CPossibleEnumValue Masoneilan_model_code[] = {
    {100, u"hdlt", u"Masoneilan_model_code_100_EnumHelp"},
    {200, u"svi", u"Masoneilan_model_code_200_EnumHelp"},
    {201, u"svi2", u"Masoneilan_model_code_201_EnumHelp"},
    {202, u"svi_ii_ap", u"Masoneilan_model_code_202_EnumHelp"},
    {203, u"svi_ii_esd", u"Masoneilan_model_code_203_EnumHelp"},
    {25956, u"hdlt", u"Masoneilan_model_code_25956_EnumHelp"},
    {26056, u"svi", u"Masoneilan_model_code_26056_EnumHelp"},
    {26057, u"svi2", u"Masoneilan_model_code_26057_EnumHelp"},
    {26058, u"svi_ii_ap", u"Masoneilan_model_code_26058_EnumHelp"},
    {26059, u"svi_ii_esd", u"Masoneilan_model_code_26059_EnumHelp"},
};

// The wide value is 102 × 256 + 239 = 26351. Integer division of it by 256 gives back 102, and the
// remainder is the bare code 239.
constexpr CPossibleEnumValue Besta_model_code[] = {
    {239, u"cls420", u"Besta_model_code_239_EnumHelp"},
    {26351, u"cls420", u"Besta_model_code_26351_EnumHelp"},
};

// Two adjacent codes, 224 and 225, share a string up to the ending _comp. The high byte 103 adds
// 26368, so they become 26592 and 26593.
constexpr CPossibleEnumValue Ohmart_model_code[] = {
    {224, u"dsth_lsth", u"Ohmart_model_code_224_EnumHelp"},
    {225, u"dsth_lsth_comp", u"Ohmart_model_code_225_EnumHelp"},
    {26592, u"dsth_lsth", u"Ohmart_model_code_26592_EnumHelp"},
    {26593, u"dsth_lsth_comp", u"Ohmart_model_code_26593_EnumHelp"},
};

// The bare codes 1, 10 and 239 span almost a full byte, so the wide values 26625, 26634 and 26863
// do too. A check that allows only the first hundred above 104 × 256 = 26624 would miss the last
// type.
constexpr CPossibleEnumValue Harold_Beck_and_Sons_model_code[] = {
    {1, u"esrd", u"Harold_Beck_and_Sons_model_code_1_EnumHelp"},
    {10, u"beck_dcm", u"Harold_Beck_and_Sons_model_code_10_EnumHelp"},
    {239, u"beck_mk2", u"Harold_Beck_and_Sons_model_code_239_EnumHelp"},
    {26625, u"esrd", u"Harold_Beck_and_Sons_model_code_26625_EnumHelp"},
    {26634, u"beck_dcm", u"Harold_Beck_and_Sons_model_code_26634_EnumHelp"},
    {26863, u"beck_mk2", u"Harold_Beck_and_Sons_model_code_26863_EnumHelp"},
};

// Next to a word at 238 stands the short string t32 at 239; its number is not a code. The wide
// values are 107 × 256 = 27392 higher: 27630 and 27631.
constexpr CPossibleEnumValue Wika_model_code[] = {
    {238, u"unitrans", u"Wika_model_code_238_EnumHelp"},
    {239, u"t32", u"Wika_model_code_239_EnumHelp"},
    {27630, u"unitrans", u"Wika_model_code_27630_EnumHelp"},
    {27631, u"t32", u"Wika_model_code_27631_EnumHelp"},
};

// Five codes in a row, 235 to 239, become 27883 to 27887 with 108 × 256 = 27648 added. The string
// at 236 has two letters, so a search for a part of a string would hit it within many others.
// HEINRICHS_model_code is a table of its own with another high byte.
constexpr CPossibleEnumValue Bopp_Reuther_Heinrichs_model_code[] = {
    {235, u"umcz", u"Bopp_Reuther_Heinrichs_model_code_235_EnumHelp"},
    {236, u"es", u"Bopp_Reuther_Heinrichs_model_code_236_EnumHelp"},
    {237, u"vtx", u"Bopp_Reuther_Heinrichs_model_code_237_EnumHelp"},
    {238, u"dimf", u"Bopp_Reuther_Heinrichs_model_code_238_EnumHelp"},
    {239, u"ust1", u"Bopp_Reuther_Heinrichs_model_code_239_EnumHelp"},
    {27883, u"umcz", u"Bopp_Reuther_Heinrichs_model_code_27883_EnumHelp"},
    {27884, u"es", u"Bopp_Reuther_Heinrichs_model_code_27884_EnumHelp"},
    {27885, u"vtx", u"Bopp_Reuther_Heinrichs_model_code_27885_EnumHelp"},
    {27886, u"dimf", u"Bopp_Reuther_Heinrichs_model_code_27886_EnumHelp"},
    {27887, u"ust1", u"Bopp_Reuther_Heinrichs_model_code_27887_EnumHelp"},
};

// The entry at 239 names two types in one string, so the code alone cannot tell which of the two
// is meant. With 109 × 256 = 27904 added, 223 becomes 28127, and 238 and 239 become 28142 and
// 28143.
constexpr CPossibleEnumValue PR_Electronics_model_code[] = {
    {223, u"t55", u"PR_Electronics_model_code_223_EnumHelp"},
    {238, u"pr6335", u"PR_Electronics_model_code_238_EnumHelp"},
    {239, u"pr5335_pr7501", u"PR_Electronics_model_code_239_EnumHelp"},
    {28127, u"t55", u"PR_Electronics_model_code_28127_EnumHelp"},
    {28142, u"pr6335", u"PR_Electronics_model_code_28142_EnumHelp"},
    {28143, u"pr5335_pr7501", u"PR_Electronics_model_code_28143_EnumHelp"},
};

// The high byte goes from 109 in the table before to 113 here, so values from 28160 to 28927
// belong to no table. A lookup has to allow for a value that is found nowhere. The type here is
// 28928 + 238 = 29166.
constexpr CPossibleEnumValue Apparatebau_Hundsbach_model_code[] = {
    {238, u"mt115", u"Apparatebau_Hundsbach_model_code_238_EnumHelp"},
    {29166, u"mt115", u"Apparatebau_Hundsbach_model_code_29166_EnumHelp"},
};

// The string ipx_ii at 223 comes before ipx at 224. The description ipx is also used in
// Labom_model_code, with the same bare code 224; the wide values are 114 × 256 + 224 = 29408 here
// and 32736 there.
constexpr CPossibleEnumValue Dynisco_model_code[] = {
    {222, u"spx4_series", u"Dynisco_model_code_222_EnumHelp"},
    {223, u"ipx_ii", u"Dynisco_model_code_223_EnumHelp"},
    {224, u"ipx", u"Dynisco_model_code_224_EnumHelp"},
    {29406, u"spx4_series", u"Dynisco_model_code_29406_EnumHelp"},
    {29407, u"ipx_ii", u"Dynisco_model_code_29407_EnumHelp"},
    {29408, u"ipx", u"Dynisco_model_code_29408_EnumHelp"},
};

// The wide value is 116 × 256 + 239 = 29935, and the help string contains that full number and not
// the bare 239.
constexpr CPossibleEnumValue Direct_Measurement_model_code[] = {
    {239, u"dmcr1a", u"Direct_Measurement_model_code_239_EnumHelp"},
    {29935, u"dmcr1a", u"Direct_Measurement_model_code_29935_EnumHelp"},
};

// With the same bare code 239 as the table before and a high byte one higher, the wide value is
// exactly 256 more: 117 × 256 + 239 = 30191 after 29935.
constexpr CPossibleEnumValue Klay_model_code[] = {
    {239, u"klay_2000_pressure_level", u"Klay_model_code_239_EnumHelp"},
    {30191, u"klay_2000_pressure_level", u"Klay_model_code_30191_EnumHelp"},
};

// Both forms, 239 and 120 × 256 + 239 = 30959, come without a help string, so the description is
// all a user can be shown.
constexpr CPossibleEnumValue Buerkert_Fluid_Control_Systems_model_code[] = {
    {239, u"model_8630"},
    {30959, u"model_8630"},
};

// The strings differ in the last letter alone, p at 238 and c at 239. Adding 124 × 256 = 31744
// gives 31982 and 31983, and none of the entries has help.
constexpr CPossibleEnumValue GLI_model_code[] = {
    {238, u"m3353p"},
    {239, u"m3353c"},
    {31982, u"m3353p"},
    {31983, u"m3353c"},
};

// The wide value is 126 × 256 + 224 = 32480. As for the other tables, both forms have to point to
// the same description string.
constexpr CPossibleEnumValue Paper_Machine_Components_model_code[] = {
    {224, u"smtel", u"Paper_Machine_Components_model_code_224_EnumHelp"},
    {32480, u"smtel", u"Paper_Machine_Components_model_code_32480_EnumHelp"},
};

// This is the last table whose wide values fit a signed 16-bit number: 127 × 256 = 32512 gives
// 32572, 32736 and 32751, and even a bare 255 would reach just 32767. The description ipx at 224
// also stands in Dynisco_model_code, while pascal_cl and pascal_cv differ by their last letter.
constexpr CPossibleEnumValue Labom_model_code[] = {
    {60, u"pascal_cl", u"Labom_model_code_60_EnumHelp"},
    {224, u"ipx", u"Labom_model_code_224_EnumHelp"},
    {239, u"pascal_cv"},
    {32572, u"pascal_cl", u"Labom_model_code_32572_EnumHelp"},
    {32736, u"ipx", u"Labom_model_code_32736_EnumHelp"},
    {32751, u"pascal_cv"},
};

// From here on the wide values need 16 bits without a sign. 128 × 256 + 3 = 32771 is above 32767,
// and as a signed 16-bit number it would turn into -32765 and match nothing.
constexpr CPossibleEnumValue Danfoss_model_code[] = {
    {3, u"magflo", u"Danfoss_model_code_3_EnumHelp"},
    {32771, u"magflo", u"Danfoss_model_code_32771_EnumHelp"},
};

// The wide value is 129 × 256 + 127 = 33151. The bare code 127 is the highest one that reads the
// same as a signed and an unsigned byte.
constexpr CPossibleEnumValue Turbo_model_code[] = {
    {127, u"intermag_transmag", u"Turbo_model_code_127_EnumHelp"},
    {33151, u"intermag_transmag", u"Turbo_model_code_33151_EnumHelp"},
};

// Both strings start with f and a number follows, but codes do not follow the numbers: fw9000 is
// 123 and fst3000 is 127. With 130 × 256 = 33280 added they become 33403 and 33407.
constexpr CPossibleEnumValue Tokyo_Keiso_model_code[] = {
    {123, u"fw9000", u"Tokyo_Keiso_model_code_123_EnumHelp"},
    {127, u"fst3000", u"Tokyo_Keiso_model_code_127_EnumHelp"},
    {33403, u"fw9000", u"Tokyo_Keiso_model_code_33403_EnumHelp"},
    {33407, u"fst3000", u"Tokyo_Keiso_model_code_33407_EnumHelp"},
};

// Two adjacent codes, 125 and 126, are followed by 239 far above them. The high byte 131 adds
// 33536, giving 33661, 33662 and 33775. The last string joins two names under one code.
constexpr CPossibleEnumValue SMC_model_code[] = {
    {125, u"ip8001", u"SMC_model_code_125_EnumHelp"},
    {126, u"ip8101", u"SMC_model_code_126_EnumHelp"},
    {239, u"f793_e701", u"SMC_model_code_239_EnumHelp"},
    {33661, u"ip8001", u"SMC_model_code_33661_EnumHelp"},
    {33662, u"ip8101", u"SMC_model_code_33662_EnumHelp"},
    {33775, u"f793_e701", u"SMC_model_code_33775_EnumHelp"},
};

// The wide value is 132 × 256 + 239 = 34031, while the bare code 239 alone would fit more than a
// dozen of the tables here.
constexpr CPossibleEnumValue Status_Instruments_model_code[] = {
    {239, u"sem300", u"Status_Instruments_model_code_239_EnumHelp"},
    {34031, u"sem300", u"Status_Instruments_model_code_34031_EnumHelp"},
};

// The string ends in the bare code 127, also under the wide value 133 × 256 + 127 = 34175. A
// reader must not expect the ending to equal the value of the entry.
constexpr CPossibleEnumValue Huakong_model_code[] = {
    {127, u"huakong_type_127", u"Huakong_model_code_127_EnumHelp"},
    {34175, u"huakong_type_127", u"Huakong_model_code_34175_EnumHelp"},
};

// The codes stand ten apart, at 97, 107 and 117, and the wide values too: 134 × 256 = 34304 gives
// 34401, 34411 and 34421. The higher name has the lower code, since apt3200 is 97 and apt3100 is
// 107.
constexpr CPossibleEnumValue Duon_System_model_code[] = {
    {97, u"apt3200", u"Duon_System_model_code_97_EnumHelp"},
    {107, u"apt3100", u"Duon_System_model_code_107_EnumHelp"},
    {117, u"att2100s", u"Duon_System_model_code_117_EnumHelp"},
    {34401, u"apt3200", u"Duon_System_model_code_34401_EnumHelp"},
    {34411, u"apt3100", u"Duon_System_model_code_34411_EnumHelp"},
    {34421, u"att2100s", u"Duon_System_model_code_34421_EnumHelp"},
};

// The block starts at 135 × 256 = 34560, and code 1 gives 34561. The table before could reach
// 34559 at most, so the ranges meet without an overlap.
constexpr CPossibleEnumValue Vortek_Instruments_model_code[] = {
    {1, u"pro_v", u"Vortek_Instruments_model_code_1_EnumHelp"},
    {34561, u"pro_v", u"Vortek_Instruments_model_code_34561_EnumHelp"},
};

// The wide value is 137 × 256 + 239 = 35311. The high byte 136 has no table, so the values from
// 34816 to 35071 are not found anywhere in this list.
constexpr CPossibleEnumValue Action_Instruments_model_code[] = {
    {239, u"t798", u"Action_Instruments_model_code_239_EnumHelp"},
    {35311, u"t798", u"Action_Instruments_model_code_35311_EnumHelp"},
};

// Two codes just above 127, 136 and 137, become 35976 and 35977 with 140 × 256 = 35840 added. As
// signed bytes they would be negative and fall into the block below.
constexpr CPossibleEnumValue Magtech_model_code[] = {
    {136, u"ltm100", u"Magtech_model_code_136_EnumHelp"},
    {137, u"ltm300", u"Magtech_model_code_137_EnumHelp"},
    {35976, u"ltm100", u"Magtech_model_code_35976_EnumHelp"},
    {35977, u"ltm300", u"Magtech_model_code_35977_EnumHelp"},
};

// The types lie at 1 and 127, which become 36097 and 36223 with 141 × 256 = 36096 added. The
// strings share the start s95, so s953u_2 would also match a search for that prefix.
constexpr CPossibleEnumValue Rueger_model_code[] = {
    {1, u"s95_hrt", u"Rueger_model_code_1_EnumHelp"},
    {127, u"s953u_2", u"Rueger_model_code_127_EnumHelp"},
    {36097, u"s95_hrt", u"Rueger_model_code_36097_EnumHelp"},
    {36223, u"s953u_2", u"Rueger_model_code_36223_EnumHelp"},
};

// The strings condi7100 at 120 and cond7100 at 122 differ by one letter, and the oxygen string
// o2_4100e stands between them at 121. The first four codes run cond_ind, cond, o2, ph instead, so
// the two groups cannot be matched by an offset of four. Adding 142 × 256 = 36352 gives 36468 to
// 36475.
constexpr CPossibleEnumValue Mettler_Toledo_model_code[] = {
    {116, u"m420_cond_ind", u"Mettler_Toledo_model_code_116_EnumHelp"},
    {117, u"m420_cond", u"Mettler_Toledo_model_code_117_EnumHelp"},
    {118, u"m420_o2", u"Mettler_Toledo_model_code_118_EnumHelp"},
    {119, u"m420_ph", u"Mettler_Toledo_model_code_119_EnumHelp"},
    {120, u"condi7100", u"Mettler_Toledo_model_code_120_EnumHelp"},
    {121, u"o2_4100e", u"Mettler_Toledo_model_code_121_EnumHelp"},
    {122, u"cond7100", u"Mettler_Toledo_model_code_122_EnumHelp"},
    {123, u"ph2100", u"Mettler_Toledo_model_code_123_EnumHelp"},
    {36468, u"m420_cond_ind", u"Mettler_Toledo_model_code_36468_EnumHelp"},
    {36469, u"m420_cond", u"Mettler_Toledo_model_code_36469_EnumHelp"},
    {36470, u"m420_o2", u"Mettler_Toledo_model_code_36470_EnumHelp"},
    {36471, u"m420_ph", u"Mettler_Toledo_model_code_36471_EnumHelp"},
    {36472, u"condi7100", u"Mettler_Toledo_model_code_36472_EnumHelp"},
    {36473, u"o2_4100e", u"Mettler_Toledo_model_code_36473_EnumHelp"},
    {36474, u"cond7100", u"Mettler_Toledo_model_code_36474_EnumHelp"},
    {36475, u"ph2100", u"Mettler_Toledo_model_code_36475_EnumHelp"},
};

// Code 125 is absent from the run 118 to 127, and 36733 with it. Names with close numbers are
// apart: x3302 is 121 and x3301 is 124. Wide values add 143 × 256 = 36608, from 36726 to 36735.
constexpr CPossibleEnumValue Det_Tronics_model_code[] = {
    {118, u"x2200", u"Det_Tronics_model_code_118_EnumHelp"},
    {119, u"x5200", u"Det_Tronics_model_code_119_EnumHelp"},
    {120, u"x9800", u"Det_Tronics_model_code_120_EnumHelp"},
    {121, u"x3302", u"Det_Tronics_model_code_121_EnumHelp"},
    {122, u"ud10", u"Det_Tronics_model_code_122_EnumHelp"},
    {123, u"gt3000", u"Det_Tronics_model_code_123_EnumHelp"},
    {124, u"x3301", u"Det_Tronics_model_code_124_EnumHelp"},
    {126, u"opecl", u"Det_Tronics_model_code_126_EnumHelp"},
    {127, u"eclipse", u"Det_Tronics_model_code_127_EnumHelp"},
    {36726, u"x2200", u"Det_Tronics_model_code_36726_EnumHelp"},
    {36727, u"x5200", u"Det_Tronics_model_code_36727_EnumHelp"},
    {36728, u"x9800", u"Det_Tronics_model_code_36728_EnumHelp"},
    {36729, u"x3302", u"Det_Tronics_model_code_36729_EnumHelp"},
    {36730, u"ud10", u"Det_Tronics_model_code_36730_EnumHelp"},
    {36731, u"gt3000", u"Det_Tronics_model_code_36731_EnumHelp"},
    {36732, u"x3301", u"Det_Tronics_model_code_36732_EnumHelp"},
    {36734, u"opecl", u"Det_Tronics_model_code_36734_EnumHelp"},
    {36735, u"eclipse", u"Det_Tronics_model_code_36735_EnumHelp"},
};

// The strings ndmi at 125 and ncmi at 127 differ by one letter, and another type stands between
// them. With 144 × 256 = 36864 added, the three become 36989, 36990 and 36991.
constexpr CPossibleEnumValue Thermo_MeasureTech_model_code[] = {
    {125, u"ndmi", u"Thermo_MeasureTech_model_code_125_EnumHelp"},
    {126, u"accuwave", u"Thermo_MeasureTech_model_code_126_EnumHelp"},
    {127, u"ncmi", u"Thermo_MeasureTech_model_code_127_EnumHelp"},
    {36989, u"ndmi", u"Thermo_MeasureTech_model_code_36989_EnumHelp"},
    {36990, u"accuwave", u"Thermo_MeasureTech_model_code_36990_EnumHelp"},
    {36991, u"ncmi", u"Thermo_MeasureTech_model_code_36991_EnumHelp"},
};

// The description is a plain word without a model number, so it tells little unless the
// manufacturer is shown with it. The wide value is 145 × 256 + 239 = 37359.
constexpr CPossibleEnumValue Dezurik_model_code[] = {
    {239, u"positioner", u"Dezurik_model_code_239_EnumHelp"},
    {37359, u"positioner", u"Dezurik_model_code_37359_EnumHelp"},
};

// Again a plain word serves as the description, and the table gives it its context. The wide value
// is 146 × 256 + 127 = 37503, which is 144 above the one in the table before, since its bare code
// is lower.
constexpr CPossibleEnumValue Phase_Dynamics_model_code[] = {
    {127, u"analyzer", u"Phase_Dynamics_model_code_127_EnumHelp"},
    {37503, u"analyzer", u"Phase_Dynamics_model_code_37503_EnumHelp"},
};

// Names fall while codes rise: wt3600 is 122, wt3000 is 123 and wt2000 is 124. Help exists for the
// last one alone, in both forms. The wide values are 147 × 256 = 37632 higher, from 37754 to
// 37756.
constexpr CPossibleEnumValue Welltech_model_code[] = {
    {122, u"wt3600"},
    {123, u"wt3000"},
    {124, u"wt2000", u"Welltech_model_code_124_EnumHelp"},
    {37754, u"wt3600"},
    {37755, u"wt3000"},
    {37756, u"wt2000", u"Welltech_model_code_37756_EnumHelp"},
};

// Codes 120 and 122 are absent, and so are 39288 and 39290. The numbers in the strings show no
// order against the codes: 303 is at 119, 150 at 121 and 100 at 127. With 153 × 256 = 39168 added,
// the range runs from 39287 to 39295; the types at 123 to 125 have no help.
constexpr CPossibleEnumValue Metran_model_code[] = {
    {119, u"metran303", u"Metran_model_code_119_EnumHelp"},
    {121, u"metran150", u"Metran_model_code_121_EnumHelp"},
    {123, u"metran390"},
    {124, u"metran300prm"},
    {125, u"metran49"},
    {126, u"metran280_2", u"Metran_model_code_126_EnumHelp"},
    {127, u"metran100", u"Metran_model_code_127_EnumHelp"},
    {39287, u"metran303", u"Metran_model_code_39287_EnumHelp"},
    {39289, u"metran150", u"Metran_model_code_39289_EnumHelp"},
    {39291, u"metran390"},
    {39292, u"metran300prm"},
    {39293, u"metran49"},
    {39294, u"metran280_2", u"Metran_model_code_39294_EnumHelp"},
    {39295, u"metran100", u"Metran_model_code_39295_EnumHelp"},
};

// The wide value is 154 × 256 + 127 = 39551. Neither form has a help string.
constexpr CPossibleEnumValue Milton_Roy_model_code[] = {
    {127, u"p_series"},
    {39551, u"p_series"},
};

// The description has just two characters, so it must be matched whole. The wide value is 155 ×
// 256 + 211 = 39891.
constexpr CPossibleEnumValue PMV_model_code[] = {
    {211, u"d3", u"PMV_model_code_211_EnumHelp"},
    {39891, u"d3", u"PMV_model_code_39891_EnumHelp"},
};

// The wide value is 156 × 256 + 1 = 39937. It is only 46 above the one of the table before, so
// closeness of two values does not mean that they share a manufacturer; the division by 256
// decides.
constexpr CPossibleEnumValue Turck_model_code[] = {
    {1, u"kmuhli", u"Turck_model_code_1_EnumHelp"},
    {39937, u"kmuhli", u"Turck_model_code_39937_EnumHelp"},
};

// The wide value is 157 × 256 + 112 = 40304. The help string has both the table name and this
// value in it, so it would have to change if either did.
constexpr CPossibleEnumValue Panametrics_model_code[] = {
    {112, u"x868", u"Panametrics_model_code_112_EnumHelp"},
    {40304, u"x868", u"Panametrics_model_code_40304_EnumHelp"},
};

// Codes 1 to 7 are in use without a gap and become 40449 to 40455 with 158 × 256 = 40448 added.
// The last two strings differ by the ending 16ch or 32ch, so 6 and 7 must not be merged. No entry
// has a help string.
constexpr CPossibleEnumValue Stahl_model_code[] = {
    {1, u"ics_mux_fbs"},
    {2, u"ics1000"},
    {3, u"vos200"},
    {4, u"ics_modul_9148"},
    {5, u"is1_remote_io"},
    {6, u"ispac_9192_16ch"},
    {7, u"ispac_9192_32ch"},
    {40449, u"ics_mux_fbs"},
    {40450, u"ics1000"},
    {40451, u"vos200"},
    {40452, u"ics_modul_9148"},
    {40453, u"is1_remote_io"},
    {40454, u"ispac_9192_16ch"},
    {40455, u"ispac_9192_32ch"},
};

// The description D12 has a capital letter, unlike the strings around it, and a lookup that folds
// it to small letters would miss it. The wide value is 159 × 256 + 127 = 40831.
constexpr CPossibleEnumValue Analytical_Technology_Inc_model_code[] = {
    {127, u"D12", u"Analytical_Technology_Inc_model_code_127_EnumHelp"},
    {40831, u"D12", u"Analytical_Technology_Inc_model_code_40831_EnumHelp"},
};

// The two types lie far apart in the block, at 2 and 237. With 160 × 256 = 40960 added they become
// 40962 and 41197, so the wide values pass a round thousand although the high byte is the same.
constexpr CPossibleEnumValue FINT_model_code[] = {
    {2, u"pir2000", u"FINT_model_code_2_EnumHelp"},
    {237, u"oxi5000", u"FINT_model_code_237_EnumHelp"},
    {40962, u"pir2000", u"FINT_model_code_40962_EnumHelp"},
    {41197, u"oxi5000", u"FINT_model_code_41197_EnumHelp"},
};

// The order of the numbers in the strings is 466, 491, 460, 490 for the codes 124 to 127, so the
// code has to be looked up and cannot be sorted out by name. The type at 124 has no help. Adding
// 161 × 256 = 41216 gives 41340 to 41343.
constexpr CPossibleEnumValue BERTHOLD_model_code[] = {
    {124, u"lb466"},
    {125, u"lb491", u"BERTHOLD_model_code_125_EnumHelp"},
    {126, u"lb460", u"BERTHOLD_model_code_126_EnumHelp"},
    {127, u"lb490", u"BERTHOLD_model_code_127_EnumHelp"},
    {41340, u"lb466"},
    {41341, u"lb491", u"BERTHOLD_model_code_41341_EnumHelp"},
    {41342, u"lb460", u"BERTHOLD_model_code_41342_EnumHelp"},
    {41343, u"lb490", u"BERTHOLD_model_code_41343_EnumHelp"},
};

// The string smartcet_18c starts like two strings of Honeywell_model_code, smartcet and
// smartcet_cet5500m, but is a separate one. The wide value is 162 × 256 + 239 = 41711.
constexpr CPossibleEnumValue InterCorr_model_code[] = {
    {239, u"smartcet_18c", u"InterCorr_model_code_239_EnumHelp"},
    {41711, u"smartcet_18c", u"InterCorr_model_code_41711_EnumHelp"},
};

// The wide value is 166 × 256 + 120 = 42616. The high byte jumps from 162 in the table before, so
// 163 to 165 lead to no table.
constexpr CPossibleEnumValue Fluid_Components_model_code[] = {
    {120, u"st98_series", u"Fluid_Components_model_code_120_EnumHelp"},
    {42616, u"st98_series", u"Fluid_Components_model_code_42616_EnumHelp"},
};

// The entry at 52 shares both its bare code and its description with the one at 52 in
// Foxboro_model_code, but has no help here. Only the wide values part them: 169 × 256 + 52 = 43316
// here and 5172 there. At 46 the strings differ, ia_pressure here and ia_series there.
constexpr CPossibleEnumValue Invensys_model_code[] = {
    {46, u"ia_pressure", u"Invensys_model_code_46_EnumHelp"},
    {52, u"cft50"},
    {43310, u"ia_pressure", u"Invensys_model_code_43310_EnumHelp"},
    {43316, u"cft50"},
};

// The description smartcal is shared with Westlock_Controls_model_code, where it has the bare code
// 2. The wide value here is 171 × 256 + 1 = 43777.
constexpr CPossibleEnumValue Tyco_Valve_Controls_model_code[] = {
    {1, u"smartcal", u"Tyco_Valve_Controls_model_code_1_EnumHelp"},
    {43777, u"smartcal", u"Tyco_Valve_Controls_model_code_43777_EnumHelp"},
};

// The first code is 0, so its wide value equals the start of the block: 173 × 256 = 44288. Neither
// a bare 0 nor a low byte of 0 may be taken as empty. The second type, 1 or 44289, has no help.
constexpr CPossibleEnumValue JTec_Associates_model_code[] = {
    {0, u"gas_flow_meter", u"JTec_Associates_model_code_0_EnumHelp"},
    {1, u"liquid_flow_meter"},
    {44288, u"gas_flow_meter", u"JTec_Associates_model_code_44288_EnumHelp"},
    {44289, u"liquid_flow_meter"},
};

// One code lies on each side of 128: 127 and 159 become 44671 and 44703 with 174 × 256 = 44544
// added. A signed byte would get the first right and the second wrong. The second type has no
// help.
constexpr CPossibleEnumValue Tracerco_model_code[] = {
    {127, u"pri150", u"Tracerco_model_code_127_EnumHelp"},
    {159, u"level_combination_unit"},
    {44671, u"pri150", u"Tracerco_model_code_44671_EnumHelp"},
    {44703, u"level_combination_unit"},
};

// Codes 1 and 2 have help, 3 and 4 have none, and the wide half repeats this. The last two strings
// differ by the ending 16ch or 32ch. With 176 × 256 = 45056 added, the values are 45057 to 45060.
constexpr CPossibleEnumValue Phoenix_Contact_model_code[] = {
    {1, u"mcr_t_s_lp", u"Phoenix_Contact_model_code_1_EnumHelp"},
    {2, u"mcr_ht_ts", u"Phoenix_Contact_model_code_2_EnumHelp"},
    {3, u"macx_mcr_s_mux_16ch"},
    {4, u"macx_mcr_s_mux_32ch"},
    {45057, u"mcr_t_s_lp", u"Phoenix_Contact_model_code_45057_EnumHelp"},
    {45058, u"mcr_ht_ts", u"Phoenix_Contact_model_code_45058_EnumHelp"},
    {45059, u"macx_mcr_s_mux_16ch"},
    {45060, u"macx_mcr_s_mux_32ch"},
};

// The wide value is 178 × 256 + 127 = 45695. Both entries share the description, so a new text for
// the type is set in one string.
constexpr CPossibleEnumValue Amer_Level_Instr_model_code[] = {
    {127, u"model_32e", u"Amer_Level_Instr_model_code_127_EnumHelp"},
    {45695, u"model_32e", u"Amer_Level_Instr_model_code_45695_EnumHelp"},
};

// Codes 1 and 2 become 46081 and 46082 with 180 × 256 = 46080 added. Here name and code do rise
// together, yt2300 before yt2400, but that is no rule across the tables.
constexpr CPossibleEnumValue YTC_model_code[] = {
    {1, u"yt2300", u"YTC_model_code_1_EnumHelp"},
    {2, u"yt2400", u"YTC_model_code_2_EnumHelp"},
    {46081, u"yt2300", u"YTC_model_code_46081_EnumHelp"},
    {46082, u"yt2400", u"YTC_model_code_46082_EnumHelp"},
};

// The codes 127 and 128 lie on both sides of the limit of a signed byte. Correctly, 181 × 256 =
// 46336 gives 46463 and 46464; read as signed, 128 becomes -128 and gives 46208, a value in the
// block of YTC_model_code.
constexpr CPossibleEnumValue Pyromation_Inc_model_code[] = {
    {127, u"series442", u"Pyromation_Inc_model_code_127_EnumHelp"},
    {128, u"series642", u"Pyromation_Inc_model_code_128_EnumHelp"},
    {46463, u"series442", u"Pyromation_Inc_model_code_46463_EnumHelp"},
    {46464, u"series642", u"Pyromation_Inc_model_code_46464_EnumHelp"},
};

// The wide value is 182 × 256 + 127 = 46719, exactly 256 above the first type of the table before,
// which has the same bare code.
constexpr CPossibleEnumValue Satron_Instruments_model_code[] = {
    {127, u"v_series", u"Satron_Instruments_model_code_127_EnumHelp"},
    {46719, u"v_series", u"Satron_Instruments_model_code_46719_EnumHelp"},
};

// The wide value is 185 × 256 + 127 = 47487. The high bytes 183 and 184 have no table, so values
// from 46848 to 47359 stay without a match.
constexpr CPossibleEnumValue BD_Sensors_model_code[] = {
    {127, u"d331a", u"BD_Sensors_model_code_127_EnumHelp"},
    {47487, u"d331a", u"BD_Sensors_model_code_47487_EnumHelp"},
};

// Codes 122 and 123 become 48250 and 48251 with 188 × 256 = 48128 added. All four entries have
// help, and the code in each help string is the one of its own entry.
constexpr CPossibleEnumValue APLISENS_model_code[] = {
    {122, u"li24", u"APLISENS_model_code_122_EnumHelp"},
    {123, u"apc2000alw", u"APLISENS_model_code_123_EnumHelp"},
    {48250, u"li24", u"APLISENS_model_code_48250_EnumHelp"},
    {48251, u"apc2000alw", u"APLISENS_model_code_48251_EnumHelp"},
};

// The wide value is 189 × 256 + 1 = 48385, the first after the start of its block at 48384.
constexpr CPossibleEnumValue Badger_Meter_model_code[] = {
    {1, u"primo_advanced", u"Badger_Meter_model_code_1_EnumHelp"},
    {48385, u"primo_advanced", u"Badger_Meter_model_code_48385_EnumHelp"},
};

// The table name itself contains a number, so in GP_50_model_code_124_EnumHelp the code is the
// last number and not the first. Code that takes the first digits of a help string would read 50.
// The wide value is 191 × 256 + 124 = 49020.
constexpr CPossibleEnumValue GP_50_model_code[] = {
    {124, u"mdl400", u"GP_50_model_code_124_EnumHelp"},
    {49020, u"mdl400", u"GP_50_model_code_49020_EnumHelp"},
};

// The wide value is 192 × 256 + 239 = 49391. Its top two bits are set, which is one more case that
// a signed 16-bit number cannot hold.
constexpr CPossibleEnumValue Kongsberg_Maritime_model_code[] = {
    {239, u"gt400", u"Kongsberg_Maritime_model_code_239_EnumHelp"},
    {49391, u"gt400", u"Kongsberg_Maritime_model_code_49391_EnumHelp"},
};

// The wide value is 193 × 256 + 1 = 49409, and it lies just 18 above that of the table before
// although the high byte differs. No form has a help string.
constexpr CPossibleEnumValue ASA_SpA_model_code[] = {
    {1, u"cgasameterh"},
    {49409, u"cgasameterh"},
};

// The wide value is 194 × 256 + 33 = 49697. The bare code 33 also stands in other tables, such as
// ABB_model_code and rosemount_model_code, for other strings.
constexpr CPossibleEnumValue Hengesbach_model_code[] = {
    {33, u"te52", u"Hengesbach_model_code_33_EnumHelp"},
    {49697, u"te52", u"Hengesbach_model_code_49697_EnumHelp"},
};

// The wide value is 195 × 256 + 116 = 50036. Bare and wide entry differ in the code and in the
// number within the help string, and in nothing else.
constexpr CPossibleEnumValue Lanlian_Instruments_model_code[] = {
    {116, u"lsiil_pressure", u"Lanlian_Instruments_model_code_116_EnumHelp"},
    {50036, u"lsiil_pressure", u"Lanlian_Instruments_model_code_50036_EnumHelp"},
};

// A plain term is the description here, and no help adds to it, so the manufacturer has to be
// shown beside it to make sense. The wide value is 196 × 256 + 1 = 50177.
constexpr CPossibleEnumValue Spectrum_Controls_model_code[] = {
    {1, u"io_module"},
    {50177, u"io_module"},
};

// From this table to HCF_model_code all bare codes are 128 or above, so a byte read as signed
// would fail for the whole stretch. Here 128 and 129 become 50560 and 50561 with 197 × 256 = 50432
// added.
constexpr CPossibleEnumValue Kajaani_Process_Measurements_model_code[] = {
    {128, u"kc3", u"Kajaani_Process_Measurements_model_code_128_EnumHelp"},
    {129, u"kc5", u"Kajaani_Process_Measurements_model_code_129_EnumHelp"},
    {50560, u"kc3", u"Kajaani_Process_Measurements_model_code_50560_EnumHelp"},
    {50561, u"kc5", u"Kajaani_Process_Measurements_model_code_50561_EnumHelp"},
};

// The wide value is 198 × 256 + 128 = 50816, and neither form has help. The lowest bare code is
// 128 in this table and in the ones that follow up to HCF_model_code.
constexpr CPossibleEnumValue FAFNIR_model_code[] = {
    {128, u"torrix"},
    {50816, u"torrix"},
};

// The name differs by one letter from SIC_model_code further down, which has the high byte 212.
// Here the high byte is 199, so 128 becomes 51072. Mixing up the tables would still find an entry
// for 128, but the wrong one.
constexpr CPossibleEnumValue SICK_model_code[] = {
    {128, u"flowsic600", u"SICK_model_code_128_EnumHelp"},
    {51072, u"flowsic600", u"SICK_model_code_51072_EnumHelp"},
};

// The wide value is 202 × 256 + 128 = 51840. The high bytes 200 and 201 are skipped, so values
// from 51200 to 51711 have no entry.
constexpr CPossibleEnumValue Spirax_Sarco_Italy_model_code[] = {
    {128, u"sp301", u"Spirax_Sarco_Italy_model_code_128_EnumHelp"},
    {51840, u"sp301", u"Spirax_Sarco_Italy_model_code_51840_EnumHelp"},
};

// The strings differ in the last letter alone, l at 128 and r at 129. With 204 × 256 = 52224 added
// they become 52352 and 52353, and there is no help to tell them apart.
constexpr CPossibleEnumValue Tecfluid_SA_model_code[] = {
    {128, u"ch420l"},
    {129, u"ch420r"},
    {52352, u"ch420l"},
    {52353, u"ch420r"},
};

// The wide value is 206 × 256 + 128 = 52864, which is 512 above the first type of the table
// before: same bare code, high byte two higher.
constexpr CPossibleEnumValue Roost_model_code[] = {
    {128, u"epp300", u"Roost_model_code_128_EnumHelp"},
    {52864, u"epp300", u"Roost_model_code_52864_EnumHelp"},
};

// One code covers two names in ep1000_sps2000 at 128, while ep1001 has 129 to itself. The wide
// values are 207 × 256 = 52992 higher, 53120 and 53121.
constexpr CPossibleEnumValue KOSO_model_code[] = {
    {128, u"ep1000_sps2000", u"KOSO_model_code_128_EnumHelp"},
    {129, u"ep1001", u"KOSO_model_code_129_EnumHelp"},
    {53120, u"ep1000_sps2000", u"KOSO_model_code_53120_EnumHelp"},
    {53121, u"ep1001", u"KOSO_model_code_53121_EnumHelp"},
};

// Not to be confused with Bopp_Reuther_Heinrichs_model_code, whose high byte is 108. Here it is
// 211, so 128 and 129 become 54144 and 54145. The two strings differ in their last letter.
constexpr CPossibleEnumValue HEINRICHS_model_code[] = {
    {128, u"pad", u"HEINRICHS_model_code_128_EnumHelp"},
    {129, u"pas", u"HEINRICHS_model_code_129_EnumHelp"},
    {54144, u"pad", u"HEINRICHS_model_code_54144_EnumHelp"},
    {54145, u"pas", u"HEINRICHS_model_code_54145_EnumHelp"},
};

// Codes 129, 131 and 132 are absent between 128 and 134. The string hvp at 130 is also the start
// of hvp1114 at 133, so a prefix match would confuse them. With 212 × 256 = 54272 added, the wide
// values are 54400, 54402, 54405 and 54406.
constexpr CPossibleEnumValue SIC_model_code[] = {
    {128, u"pes", u"SIC_model_code_128_EnumHelp"},
    {130, u"hvp", u"SIC_model_code_130_EnumHelp"},
    {133, u"hvp1114", u"SIC_model_code_133_EnumHelp"},
    {134, u"flowmaster", u"SIC_model_code_134_EnumHelp"},
    {54400, u"pes", u"SIC_model_code_54400_EnumHelp"},
    {54402, u"hvp", u"SIC_model_code_54402_EnumHelp"},
    {54405, u"hvp1114", u"SIC_model_code_54405_EnumHelp"},
    {54406, u"flowmaster", u"SIC_model_code_54406_EnumHelp"},
};

// Five strings share the stem si792 and differ in one last letter, in the order p, c, t, e, d for
// 128 to 132, which is not alphabetical. Adding 213 × 256 = 54528 gives 54656 to 54660.
constexpr CPossibleEnumValue HACH_LANGE_model_code[] = {
    {128, u"si792p", u"HACH_LANGE_model_code_128_EnumHelp"},
    {129, u"si792c", u"HACH_LANGE_model_code_129_EnumHelp"},
    {130, u"si792t", u"HACH_LANGE_model_code_130_EnumHelp"},
    {131, u"si792e", u"HACH_LANGE_model_code_131_EnumHelp"},
    {132, u"si792d", u"HACH_LANGE_model_code_132_EnumHelp"},
    {54656, u"si792p", u"HACH_LANGE_model_code_54656_EnumHelp"},
    {54657, u"si792c", u"HACH_LANGE_model_code_54657_EnumHelp"},
    {54658, u"si792t", u"HACH_LANGE_model_code_54658_EnumHelp"},
    {54659, u"si792e", u"HACH_LANGE_model_code_54659_EnumHelp"},
    {54660, u"si792d", u"HACH_LANGE_model_code_54660_EnumHelp"},
};

// The description common_type_129 is shared with Soft_Tech_Group_model_code and with code 205 in
// manufacturer_expansion_model_code. Its ending fits the code here, 129 or 219 × 256 + 129 =
// 56193, but not there, so it must not be read as a code. Unlike the type at 128, it has no help.
constexpr CPossibleEnumValue Spectrex_model_code[] = {
    {128, u"sharpeye", u"Spectrex_model_code_128_EnumHelp"},
    {129, u"common_type_129"},
    {56192, u"sharpeye", u"Spectrex_model_code_56192_EnumHelp"},
    {56193, u"common_type_129"},
};

// The number in the table name is the high byte: 223 × 256 + 128 = 57216. The ending of a
// description is the bare code, in the wide half too, so 57232 has the ending 144. The codes jump
// from 133 to 144, and the wide values from 57221 to 57232.
constexpr CPossibleEnumValue Manufacturer_223_model_code[] = {
    {128, u"manufacturer_223_type_128", u"Manufacturer_223_model_code_128_EnumHelp"},
    {129, u"manufacturer_223_type_129", u"Manufacturer_223_model_code_129_EnumHelp"},
    {130, u"manufacturer_223_type_130", u"Manufacturer_223_model_code_130_EnumHelp"},
    {131, u"manufacturer_223_type_131", u"Manufacturer_223_model_code_131_EnumHelp"},
    {132, u"manufacturer_223_type_132", u"Manufacturer_223_model_code_132_EnumHelp"},
    {133, u"manufacturer_223_type_133", u"Manufacturer_223_model_code_133_EnumHelp"},
    {144, u"manufacturer_223_type_144", u"Manufacturer_223_model_code_144_EnumHelp"},
    {57216, u"manufacturer_223_type_128", u"Manufacturer_223_model_code_57216_EnumHelp"},
    {57217, u"manufacturer_223_type_129", u"Manufacturer_223_model_code_57217_EnumHelp"},
    {57218, u"manufacturer_223_type_130", u"Manufacturer_223_model_code_57218_EnumHelp"},
    {57219, u"manufacturer_223_type_131", u"Manufacturer_223_model_code_57219_EnumHelp"},
    {57220, u"manufacturer_223_type_132", u"Manufacturer_223_model_code_57220_EnumHelp"},
    {57221, u"manufacturer_223_type_133", u"Manufacturer_223_model_code_57221_EnumHelp"},
    {57232, u"manufacturer_223_type_144", u"Manufacturer_223_model_code_57232_EnumHelp"},
};

// Holds bare codes alone, for the tables with the high byte 224 that follow HCF_model_code.
// Entries are grouped as in those tables and so are not sorted: 128 is followed by 236, 237 and
// 130. A search must go through the whole table. No code occurs twice, which has to stay so,
// because all these manufacturers share the one byte. A new type needs an entry here and one in
// its own table with 57344 added: 128 here is 57472 in ExSaf_model_code.
constexpr CPossibleEnumValue manufacturer_expansion_model_code[] = {
    {128, u"esd3000"},
    {236, u"est3051t"},
    {237, u"est3051s"},
    {130, u"sdt420", u"manufacturer_expansion_model_code_130_EnumHelp"},
    {180, u"stf", u"manufacturer_expansion_model_code_180_EnumHelp"},
    {181, u"smf"},
    {131, u"rt_ex15"},
    {132, u"ss", u"manufacturer_expansion_model_code_132_EnumHelp"},
    {133, u"level_scanner_m"},
    {134, u"level_scanner_s"},
    {135, u"level_scanner_l"},
    {136, u"ex200h", u"manufacturer_expansion_model_code_136_EnumHelp"},
    {137, u"is200h_positioner"},
    {138, u"r3x"},
    {139, u"detcon_hrt_bridge"},
    {140, u"velmor_type_140", u"manufacturer_expansion_model_code_140_EnumHelp"},
    {159, u"velmor_type_159", u"manufacturer_expansion_model_code_159_EnumHelp"},
    {188, u"velmor_type_188"},
    {242, u"velmor_type_242"},
    {243, u"velmor_type_243"},
    {141, u"cmm01_mass_flow", u"manufacturer_expansion_model_code_141_EnumHelp"},
    {200, u"cvm01_flowmeter"},
    {201, u"tdm01_density_meter"},
    {129, u"sensor_don"},
    {142, u"jlt6000"},
    {143, u"smartronic_ma"},
    {144, u"cms_standard"},
    {145, u"millennium_ii", u"manufacturer_expansion_model_code_145_EnumHelp"},
    {158, u"millennium2_basic", u"manufacturer_expansion_model_code_158_EnumHelp"},
    {223, u"flmpre"},
    {146, u"him1008"},
    {147, u"cxt_cjt"},
    {148, u"cjt"},
    {149, u"hbm165h"},
    {150, u"hbm167h"},
    {151, u"wbm165h"},
    {152, u"obm165h"},
    {153, u"obm167h"},
    {154, u"mbm165h"},
    {155, u"mbm167h"},
    {156, u"mark_series"},
    {157, u"tr"},
    {160, u"topworx_type_160", u"manufacturer_expansion_model_code_160_EnumHelp"},
    {206, u"valve_monitor_4310"},
    {235, u"valve_controller_4350"},
    {161, u"hrt1", u"manufacturer_expansion_model_code_161_EnumHelp"},
    {241, u"freqma"},
    {162, u"dn2510_smartmesh"},
    {163, u"m2510_smartmesh"},
    {164, u"pm2510_smartmesh"},
    {165, u"vfm4097"},
    {166, u"ifc031"},
    {167, u"ifc021"},
    {168, u"aquacon_smartpro_8967"},
    {169, u"aquamon_smartpro_8966"},
    {170, u"aquados_smartpro_8968"},
    {171, u"am2000"},
    {172, u"bullet"},
    {173, u"csi9420"},
    {174, u"kms2"},
    {175, u"mwt3905"},
    {176, u"uwt1000"},
    {177, u"cwt9020"},
    {178, u"a1000h"},
    {179, u"ncs_pt105ii"},
    {207, u"ncs_pt105_isp"},
    {208, u"ncs_tt105"},
    {182, u"tyt_dsp"},
    {183, u"tytrans_f"},
    {184, u"tytrans_l"},
    {185, u"tytrans_ps"},
    {186, u"tytrans_a"},
    {187, u"pmh"},
    {189, u"fluxus"},
    {190, u"mrg10"},
    {191, u"mrf10"},
    {192, u"ultramate_136ult"},
    {216, u"microguide_132tdr"},
    {217, u"micromate_138plr"},
    {193, u"flow_control_system"},
    {194, u"axiom", u"manufacturer_expansion_model_code_194_EnumHelp"},
    {195, u"eumag"},
    {197, u"mtrt"},
    {196, u"ba47x_67x_series", u"manufacturer_expansion_model_code_196_EnumHelp"},
    {198, u"cap30xx"},
    {199, u"nemesis1000"},
    {202, u"air10h"},
    {203, u"air20h"},
    {204, u"air30h"},
    {231, u"sapphire22"},
    {232, u"elemer100"},
    {205, u"common_type_129"},
    {209, u"wideplus_ba"},
    {210, u"wideplus_a"},
    {211, u"oxitec5000"},
    {212, u"comtec6000"},
    {213, u"ihp"},
    {214, u"idp"},
    {215, u"mftb_series"},
    {219, u"sgh350"},
    {220, u"ir_max"},
    {221, u"ir_display"},
    {222, u"tixo3"},
    {224, u"master_touch"},
    {225, u"dlt9000"},
    {226, u"ffgp_level_sensor"},
    {227, u"st5700_steam_trap"},
    {228, u"ad5000_acoustic"},
    {229, u"td5100_temp"},
    {230, u"n7"},
    {233, u"a2420ma_hrt"},
    {234, u"f0_series"},
};

// Has the highest values of all the tables: 249 × 256 = 63744 turns 128 to 132 into 63872 to
// 63876, which still fit 16 bits without a sign. The next table starts again at 57472, so values
// do not rise steadily over the tables in a row, and a binary search across them would fail. The
// string generic is shared with rosemount_model_code.
constexpr CPossibleEnumValue HCF_model_code[] = {
    {128, u"wirelesshart_manager"},
    {129, u"wirelesshart_gateway"},
    {130, u"generic", u"HCF_model_code_130_EnumHelp"},
    {131, u"sdc625"},
    {132, u"analys"},
    {63872, u"wirelesshart_manager"},
    {63873, u"wirelesshart_gateway"},
    {63874, u"generic", u"HCF_model_code_63874_EnumHelp"},
    {63875, u"sdc625"},
    {63876, u"analys"},
};

// The first of the tables that hold wide values alone. All of them have the high byte 224, so
// 57344 is added: 57472 is 57344 + 128, and 57580 and 57581 belong to 236 and 237. A search for a
// bare code finds nothing here and has to use manufacturer_expansion_model_code.
constexpr CPossibleEnumValue ExSaf_model_code[] = {
    {57472, u"esd3000"},
    {57580, u"est3051t"},
    {57581, u"est3051s"},
};

// The low bytes are 130, 180 and 181, far apart because the byte is shared with the other
// manufacturers in this group. The high byte 224 is therefore not enough to find this table; the
// full value decides.
constexpr CPossibleEnumValue SEOJIN_INSTECH_model_code[] = {
    {57474, u"sdt420", u"SEOJIN_INSTECH_model_code_57474_EnumHelp"},
    {57524, u"stf", u"SEOJIN_INSTECH_model_code_57524_EnumHelp"},
    {57525, u"smf"},
};

// 57475 is 57344 + 131. It lies between 57474 and 57476, which belong to two other tables, so
// neighbouring values here do not mean the same manufacturer.
constexpr CPossibleEnumValue TASI_FLOW_model_code[] = {
    {57475, u"rt_ex15"},
};

// 57476 has the low byte 132. The help string contains this table name and the wide value, while
// the bare entry at 132 has a help string of its own that starts with
// manufacturer_expansion_model_code.
constexpr CPossibleEnumValue Daehan_Control_model_code[] = {
    {57476, u"ss", u"Daehan_Control_model_code_57476_EnumHelp"},
};

// Three adjacent low bytes, 133 to 135, give 57477 to 57479. The strings differ in the last
// letter, in the order m, s, l.
constexpr CPossibleEnumValue APM_model_code[] = {
    {57477, u"level_scanner_m"},
    {57478, u"level_scanner_s"},
    {57479, u"level_scanner_l"},
};

// The low bytes are 136 and 137. The first type has help and the second has none, the same as for
// their bare entries.
constexpr CPossibleEnumValue ORANGE_INST_UK_model_code[] = {
    {57480, u"ex200h", u"ORANGE_INST_UK_model_code_57480_EnumHelp"},
    {57481, u"is200h_positioner"},
};

// 57482 is 57344 + 138. As a table with one entry it still becomes a span of length one in
// kModelCodes, so a loop over the list treats it like the others.
constexpr CPossibleEnumValue BARTEC_model_code[] = {
    {57482, u"r3x"},
};

// 57483 is 57344 + 139, directly after the one value of the table before.
constexpr CPossibleEnumValue Detcon_model_code[] = {
    {57483, u"detcon_hrt_bridge"},
};

// The low bytes are 140, 159, 188, 242 and 243, and each description ends in its own one: 57587 is
// 57344 + 243 and has the ending 243. That is the highest value in this group of tables. The first
// two types have help, the others have none.
constexpr CPossibleEnumValue Velmor_model_code[] = {
    {57484, u"velmor_type_140", u"Velmor_model_code_57484_EnumHelp"},
    {57503, u"velmor_type_159", u"Velmor_model_code_57503_EnumHelp"},
    {57532, u"velmor_type_188"},
    {57586, u"velmor_type_242"},
    {57587, u"velmor_type_243"},
};

// The low byte 141 is followed by 200 and 201, so 57485 stands apart from 57544 and 57545. Help
// exists for the first type alone.
constexpr CPossibleEnumValue METROVAL_model_code[] = {
    {57485, u"cmm01_mass_flow", u"METROVAL_model_code_57485_EnumHelp"},
    {57544, u"cvm01_flowmeter"},
    {57545, u"tdm01_density_meter"},
};

// 57473 is lower than the values of the tables before it, since its low byte is 129. The order of
// the tables is thus not that of their values.
constexpr CPossibleEnumValue Etalon_Rus_model_code[] = {
    {57473, u"sensor_don"},
};

// 57486 is 57344 + 142, and like its bare entry it has no help.
constexpr CPossibleEnumValue JOGLER_model_code[] = {
    {57486, u"jlt6000"},
};

// 57487 is 57344 + 143. The same description stands under 143 in
// manufacturer_expansion_model_code, and both have to change together.
constexpr CPossibleEnumValue KSB_model_code[] = {
    {57487, u"smartronic_ma"},
};

// 57488 is 57344 + 144. Bare code 144 also stands in Manufacturer_223_model_code, where its wide
// form is 57232, so the two stay apart by their high bytes.
constexpr CPossibleEnumValue Richter_CT_model_code[] = {
    {57488, u"cms_standard"},
};

// The string writes the number in two ways, millennium_ii for the low byte 145 and
// millennium2_basic for 158, so one spelling does not find both. The third type, 57344 + 223 =
// 57567, has no help.
constexpr CPossibleEnumValue NET_SAFETY_model_code[] = {
    {57489, u"millennium_ii", u"NET_SAFETY_model_code_57489_EnumHelp"},
    {57502, u"millennium2_basic", u"NET_SAFETY_model_code_57502_EnumHelp"},
    {57567, u"flmpre"},
};

// 57490 is 57344 + 146, one above the first value of the table before and well below its other
// two, so the ranges of these tables interlock.
constexpr CPossibleEnumValue SECanada_model_code[] = {
    {57490, u"him1008"},
};

// The string at 57492 is also the end of the one at 57491, so a search for a part of a string
// would find both. The low bytes are 147 and 148.
constexpr CPossibleEnumValue SUPCON_model_code[] = {
    {57491, u"cxt_cjt"},
    {57492, u"cjt"},
};

// Low bytes 149 to 155 run without a gap and give 57493 to 57499. The endings 165h and 167h mostly
// alternate, but wbm165h at 57495 has no 167h partner, so the pattern cannot be used to compute a
// code.
constexpr CPossibleEnumValue DKK_TOA_model_code[] = {
    {57493, u"hbm165h"},
    {57494, u"hbm167h"},
    {57495, u"wbm165h"},
    {57496, u"obm165h"},
    {57497, u"obm167h"},
    {57498, u"mbm165h"},
    {57499, u"mbm167h"},
};

// 57500 is 57344 + 156. The round decimal number has no special meaning; it is one low byte after
// 155.
constexpr CPossibleEnumValue Dwyer_Instruments_model_code[] = {
    {57500, u"mark_series"},
};

// The description has two letters and would be found inside many other strings, so it has to be
// matched whole. 57501 is 57344 + 157.
constexpr CPossibleEnumValue FineTek_model_code[] = {
    {57501, u"tr"},
};

// The low bytes 160, 206 and 235 spread the three types over 57504, 57550 and 57579. Only the
// first has help, and its description ends in its low byte, 160.
constexpr CPossibleEnumValue TopWorx_model_code[] = {
    {57504, u"topworx_type_160", u"TopWorx_model_code_57504_EnumHelp"},
    {57550, u"valve_monitor_4310"},
    {57579, u"valve_controller_4350"},
};

// The low bytes are 161 and 241, so the two values lie 80 apart, with those of many other tables
// between them. Help exists for the first alone.
constexpr CPossibleEnumValue HOFFER_FLOW_CNTRLS_model_code[] = {
    {57505, u"hrt1", u"HOFFER_FLOW_CNTRLS_model_code_57505_EnumHelp"},
    {57585, u"freqma"},
};

// Three strings with one ending differ by their start, dn, m and pm, for the low bytes 162 to 164.
// Since m2510_smartmesh is also the end of pm2510_smartmesh, a match on endings is not enough.
constexpr CPossibleEnumValue DUST_NETWORKS_model_code[] = {
    {57506, u"dn2510_smartmesh"},
    {57507, u"m2510_smartmesh"},
    {57508, u"pm2510_smartmesh"},
};

// Six low bytes in a row, 165 to 170, give 57509 to 57514. The numbers at the end of the last
// three strings run 8967, 8966, 8968 and thus do not follow the codes.
constexpr CPossibleEnumValue Forbes_Marshall_model_code[] = {
    {57509, u"vfm4097"},
    {57510, u"ifc031"},
    {57511, u"ifc021"},
    {57512, u"aquacon_smartpro_8967"},
    {57513, u"aquamon_smartpro_8966"},
    {57514, u"aquados_smartpro_8968"},
};

// 57515 is 57344 + 171; the entry has no help, here or in its bare form.
constexpr CPossibleEnumValue All_Measures_Ltd_model_code[] = {
    {57515, u"am2000"},
};

// 57516 is 57344 + 172. The description is a plain word, so it needs the manufacturer beside it to
// be understood.
constexpr CPossibleEnumValue MACTek_model_code[] = {
    {57516, u"bullet"},
};

// 57517 is 57344 + 173. The description starts with the same letters as the table name, but in
// small letters, so a comparison by case would not join them.
constexpr CPossibleEnumValue CSI_model_code[] = {
    {57517, u"csi9420"},
};

// 57518 is 57344 + 174, and its bare entry is 174 in manufacturer_expansion_model_code.
constexpr CPossibleEnumValue TC_Fluid_Control_model_code[] = {
    {57518, u"kms2"},
};

// The low bytes 175 to 177 give 57519 to 57521. The three strings share neither start nor number,
// so the table alone shows that they belong together.
constexpr CPossibleEnumValue Rohrback_Cosasco_model_code[] = {
    {57519, u"mwt3905"},
    {57520, u"uwt1000"},
    {57521, u"cwt9020"},
};

// 57522 is 57344 + 178, and the one next to it, 57523, already belongs to another table.
constexpr CPossibleEnumValue AirSprite_model_code[] = {
    {57522, u"a1000h"},
};

// The strings ncs_pt105ii at 57523 and ncs_pt105_isp at 57551 share a start but lie 28 codes
// apart; 57552 is next to the latter. The low bytes are 179, 207 and 208.
constexpr CPossibleEnumValue Microcyber_model_code[] = {
    {57523, u"ncs_pt105ii"},
    {57551, u"ncs_pt105_isp"},
    {57552, u"ncs_tt105"},
};

// Five low bytes from 182 to 186 give 57526 to 57530. Four strings start with tytrans_ and differ
// in what follows; tyt_dsp at the head of the list does not share that start.
constexpr CPossibleEnumValue TIG_model_code[] = {
    {57526, u"tyt_dsp"},
    {57527, u"tytrans_f"},
    {57528, u"tytrans_l"},
    {57529, u"tytrans_ps"},
    {57530, u"tytrans_a"},
};

// 57531 is 57344 + 187. The next value, 57532, belongs to Velmor_model_code further up, so the run
// of values breaks between the tables here.
constexpr CPossibleEnumValue ifm_prover_Gmbh_model_code[] = {
    {57531, u"pmh"},
};

// 57533 is 57344 + 189; the low byte 188 between this and the table before is in use elsewhere.
constexpr CPossibleEnumValue FLEXIM_model_code[] = {
    {57533, u"fluxus"},
};

// The strings differ in one letter, mrg10 for the low byte 190 and mrf10 for 191, so 57534 and
// 57535 are easily swapped. Neither has help that would show the mistake.
constexpr CPossibleEnumValue TOKIMEC_model_code[] = {
    {57534, u"mrg10"},
    {57535, u"mrf10"},
};

// The low bytes 192, 216 and 217 give 57536, 57560 and 57561. The numbers in the strings, 136, 132
// and 138, are no codes and do not rise with them.
constexpr CPossibleEnumValue SBEM_model_code[] = {
    {57536, u"ultramate_136ult"},
    {57560, u"microguide_132tdr"},
    {57561, u"micromate_138plr"},
};

// 57537 is 57344 + 193. It comes right after 57536 of the table before, although that table goes
// on with higher values.
constexpr CPossibleEnumValue SkoFlo_Industries_model_code[] = {
    {57537, u"flow_control_system"},
};

// 57538 is 57344 + 194. It is one of the few entries in this last group with help, and the bare
// entry at 194 has help as well.
constexpr CPossibleEnumValue StoneL_Corporation_model_code[] = {
    {57538, u"axiom", u"StoneL_Corporation_model_code_57538_EnumHelp"},
};

// The low bytes are 195 and 197. The value between them, 57540 for 196, belongs to the table after
// this one, so a range check from 57539 to 57541 would take in another manufacturer.
constexpr CPossibleEnumValue EUREKA_FLOW_model_code[] = {
    {57539, u"eumag"},
    {57541, u"mtrt"},
};

// 57540 is 57344 + 196 and falls between the two values of the table before. Its bare entry
// likewise stands after 197 in manufacturer_expansion_model_code, so both places keep the same
// order.
constexpr CPossibleEnumValue BEKA_associates_model_code[] = {
    {57540, u"ba47x_67x_series", u"BEKA_associates_model_code_57540_EnumHelp"},
};

// 57542 is 57344 + 198, and it has no help string.
constexpr CPossibleEnumValue CAPSTAR_AUTOMATION_model_code[] = {
    {57542, u"cap30xx"},
};

// 57543 is 57344 + 199. The table name is also the start of a string in Magnetrol_model_code,
// pulsar_r05_r95, apart from the capital letter; the two are unrelated entries.
constexpr CPossibleEnumValue Pulsar_model_code[] = {
    {57543, u"nemesis1000"},
};

// Three low bytes from 202 to 204 are followed by 231 and 232, so the values jump from 57548 to
// 57575. The numbers 10, 20 and 30 in the first strings rise with the codes, but in steps of ten.
constexpr CPossibleEnumValue Elemer_model_code[] = {
    {57546, u"air10h"},
    {57547, u"air20h"},
    {57548, u"air30h"},
    {57575, u"sapphire22"},
    {57576, u"elemer100"},
};

// The low byte is 205, since 57549 is 57344 + 205, while the description ends in 129. The string
// is shared with Spectrex_model_code, so a new text for one changes what the other shows.
constexpr CPossibleEnumValue Soft_Tech_Group_model_code[] = {
    {57549, u"common_type_129"},
};

// The low bytes 209 and 210 give 57553 and 57554. The first string ends in ba and the second in a,
// so a match on the last letter alone would confuse them.
constexpr CPossibleEnumValue FUJIAN_WIDEPLUS_PRECISION_INSTR_model_code[] = {
    {57553, u"wideplus_ba"},
    {57554, u"wideplus_a"},
};

// The low bytes 211 and 212 give 57555 and 57556, and neither type has help.
constexpr CPossibleEnumValue ENOTEC_GmbH_model_code[] = {
    {57555, u"oxitec5000"},
    {57556, u"comtec6000"},
};

// The strings ihp and idp differ in their middle letter and have adjacent values, 57557 and 57558,
// for the low bytes 213 and 214.
constexpr CPossibleEnumValue Val_Controls_AS_model_code[] = {
    {57557, u"ihp"},
    {57558, u"idp"},
};

// 57559 is 57344 + 215. The next two values, 57560 and 57561, belong to SBEM_model_code.
constexpr CPossibleEnumValue Kurz_Instruments_model_code[] = {
    {57559, u"mftb_series"},
};

// 57563 is 57344 + 219. The low byte 218, and with it 57562, is used by no table, here or in
// manufacturer_expansion_model_code, so a lookup for it ends without a match.
constexpr CPossibleEnumValue E_Senza_Technologies_model_code[] = {
    {57563, u"sgh350"},
};

// The low bytes 220 and 221 give 57564 and 57565 for two strings with the same start.
constexpr CPossibleEnumValue Crowcon_model_code[] = {
    {57564, u"ir_max"},
    {57565, u"ir_display"},
};

// 57566 is 57344 + 222, and the following 57567 belongs to NET_SAFETY_model_code.
constexpr CPossibleEnumValue GEORGIN_model_code[] = {
    {57566, u"tixo3"},
};

// 57568 is 57344 + 224. High byte and low byte are both 224 here, so this value looks right even
// when its bytes are swapped and is no use for a test of byte order.
constexpr CPossibleEnumValue Eldridge_Products_model_code[] = {
    {57568, u"master_touch"},
};

// 57569 is 57344 + 225; swapped, its bytes would give 57824, which is in no table.
constexpr CPossibleEnumValue DDTOP_model_code[] = {
    {57569, u"dlt9000"},
};

// 57570 is 57344 + 226, and the bare entry at 226 has the same description.
constexpr CPossibleEnumValue KSR_Kuebler_model_code[] = {
    {57570, u"ffgp_level_sensor"},
};

// The low bytes 227 to 229 give 57571 to 57573. The letters and numbers at the start of the
// strings follow no order, so the code has to come from the table.
constexpr CPossibleEnumValue Armstrong_Intl_model_code[] = {
    {57571, u"st5700_steam_trap"},
    {57572, u"ad5000_acoustic"},
    {57573, u"td5100_temp"},
};

// The description has two characters, and 57574 is 57344 + 230. As with the other short strings, a
// partial match would be wrong.
constexpr CPossibleEnumValue Hitachi_High_Tech_model_code[] = {
    {57574, u"n7"},
};

// 57577 is 57344 + 233. The two values before it, 57575 and 57576, belong to Elemer_model_code.
constexpr CPossibleEnumValue AMFLOW_model_code[] = {
    {57577, u"a2420ma_hrt"},
};

// 57578 is 57344 + 234, the last table but not the highest value: Velmor_model_code reaches 57587.
// The last entry of the list therefore gives no upper limit for a range check.
constexpr CPossibleEnumValue Fluidwell_model_code[] = {
    {57578, u"f0_series"},
};

}  // namespace entries

// All the tables above, in the order of the manufacturers' codes.
constexpr std::span<const CPossibleEnumValue> kModelCodes[] = {
    entries::Standard_model_code,
    entries::Ametek_model_code,
    entries::Brooks_Instrument_model_code,
    entries::Daniel_Industries_model_code,
    entries::Delta_model_code,
    entries::Endress_Hauser_model_code,
    entries::Fischer_Porter_model_code,
    entries::Fisher_Controls_model_code,
    entries::Foxboro_model_code,
    entries::Fuji_model_code,
    entries::Hartmann_Braun_model_code,
    entries::Honeywell_model_code,
    entries::kayray_model_code,
    entries::ABB_model_code,
    entries::M_System_Co_model_code,
    entries::micro_motion_model_code,
    entries::Moore_Industries_model_code,
    entries::Moore_Products_model_code,
    entries::Ronan_model_code,
    entries::rosemount_model_code,
    entries::Peek_Measurement_model_code,
    entries::Actaris_Neptune_model_code,
    entries::Siemens_model_code,
    entries::Toshiba_model_code,
    entries::rosemount_analytical_model_code,
    entries::Valmet_Automation_model_code,
    entries::Flowserve_model_code,
    entries::Viatran_model_code,
    entries::Yamatake_model_code,
    entries::Yokogawa_model_code,
    entries::Solartron_Mobrey_model_code,
    entries::Princo_model_code,
    entries::Smar_model_code,
    entries::Foxboro_Eckardt_model_code,
    entries::Measurement_Technology_model_code,
    entries::Samson_model_code,
    entries::Sparling_Instruments_model_code,
    entries::Krohne_model_code,
    entries::Druck_model_code,
    entries::Elcon_Instruments_model_code,
    entries::Westlock_Controls_model_code,
    entries::Drexelbrook_model_code,
    entries::Saab_Tank_Control_model_code,
    entries::KTEK_model_code,
    entries::Draeger_model_code,
    entries::Meridian_model_code,
    entries::BTG_model_code,
    entries::Magnetrol_model_code,
    entries::Metso_Automation_model_code,
    entries::Milltronics_model_code,
    entries::Anderson_Instrument_Company_model_code,
    entries::Inor_model_code,
    entries::Robertshaw_model_code,
    entries::PEPPERL_FUCHS_model_code,
    entries::Accutech_model_code,
    entries::Bourdon_Haenni_model_code,
    entries::Knick_model_code,
    entries::VEGA_model_code,
    entries::MTS_SYS_CORPS_model_code,
    entries::Oval_model_code,
    entries::Masoneilan_model_code,
    entries::Besta_model_code,
    entries::Ohmart_model_code,
    entries::Harold_Beck_and_Sons_model_code,
    entries::Wika_model_code,
    entries::Bopp_Reuther_Heinrichs_model_code,
    entries::PR_Electronics_model_code,
    entries::Apparatebau_Hundsbach_model_code,
    entries::Dynisco_model_code,
    entries::Direct_Measurement_model_code,
    entries::Klay_model_code,
    entries::Buerkert_Fluid_Control_Systems_model_code,
    entries::GLI_model_code,
    entries::Paper_Machine_Components_model_code,
    entries::Labom_model_code,
    entries::Danfoss_model_code,
    entries::Turbo_model_code,
    entries::Tokyo_Keiso_model_code,
    entries::SMC_model_code,
    entries::Status_Instruments_model_code,
    entries::Huakong_model_code,
    entries::Duon_System_model_code,
    entries::Vortek_Instruments_model_code,
    entries::Action_Instruments_model_code,
    entries::Magtech_model_code,
    entries::Rueger_model_code,
    entries::Mettler_Toledo_model_code,
    entries::Det_Tronics_model_code,
    entries::Thermo_MeasureTech_model_code,
    entries::Dezurik_model_code,
    entries::Phase_Dynamics_model_code,
    entries::Welltech_model_code,
    entries::Metran_model_code,
    entries::Milton_Roy_model_code,
    entries::PMV_model_code,
    entries::Turck_model_code,
    entries::Panametrics_model_code,
    entries::Stahl_model_code,
    entries::Analytical_Technology_Inc_model_code,
    entries::FINT_model_code,
    entries::BERTHOLD_model_code,
    entries::InterCorr_model_code,
    entries::Fluid_Components_model_code,
    entries::Invensys_model_code,
    entries::Tyco_Valve_Controls_model_code,
    entries::JTec_Associates_model_code,
    entries::Tracerco_model_code,
    entries::Phoenix_Contact_model_code,
    entries::Amer_Level_Instr_model_code,
    entries::YTC_model_code,
    entries::Pyromation_Inc_model_code,
    entries::Satron_Instruments_model_code,
    entries::BD_Sensors_model_code,
    entries::APLISENS_model_code,
    entries::Badger_Meter_model_code,
    entries::GP_50_model_code,
    entries::Kongsberg_Maritime_model_code,
    entries::ASA_SpA_model_code,
    entries::Hengesbach_model_code,
    entries::Lanlian_Instruments_model_code,
    entries::Spectrum_Controls_model_code,
    entries::Kajaani_Process_Measurements_model_code,
    entries::FAFNIR_model_code,
    entries::SICK_model_code,
    entries::Spirax_Sarco_Italy_model_code,
    entries::Tecfluid_SA_model_code,
    entries::Roost_model_code,
    entries::KOSO_model_code,
    entries::HEINRICHS_model_code,
    entries::SIC_model_code,
    entries::HACH_LANGE_model_code,
    entries::Spectrex_model_code,
    entries::Manufacturer_223_model_code,
    entries::manufacturer_expansion_model_code,
    entries::HCF_model_code,
    entries::ExSaf_model_code,
    entries::SEOJIN_INSTECH_model_code,
    entries::TASI_FLOW_model_code,
    entries::Daehan_Control_model_code,
    entries::APM_model_code,
    entries::ORANGE_INST_UK_model_code,
    entries::BARTEC_model_code,
    entries::Detcon_model_code,
    entries::Velmor_model_code,
    entries::METROVAL_model_code,
    entries::Etalon_Rus_model_code,
    entries::JOGLER_model_code,
    entries::KSB_model_code,
    entries::Richter_CT_model_code,
    entries::NET_SAFETY_model_code,
    entries::SECanada_model_code,
    entries::SUPCON_model_code,
    entries::DKK_TOA_model_code,
    entries::Dwyer_Instruments_model_code,
    entries::FineTek_model_code,
    entries::TopWorx_model_code,
    entries::HOFFER_FLOW_CNTRLS_model_code,
    entries::DUST_NETWORKS_model_code,
    entries::Forbes_Marshall_model_code,
    entries::All_Measures_Ltd_model_code,
    entries::MACTek_model_code,
    entries::CSI_model_code,
    entries::TC_Fluid_Control_model_code,
    entries::Rohrback_Cosasco_model_code,
    entries::AirSprite_model_code,
    entries::Microcyber_model_code,
    entries::TIG_model_code,
    entries::ifm_prover_Gmbh_model_code,
    entries::FLEXIM_model_code,
    entries::TOKIMEC_model_code,
    entries::SBEM_model_code,
    entries::SkoFlo_Industries_model_code,
    entries::StoneL_Corporation_model_code,
    entries::EUREKA_FLOW_model_code,
    entries::BEKA_associates_model_code,
    entries::CAPSTAR_AUTOMATION_model_code,
    entries::Pulsar_model_code,
    entries::Elemer_model_code,
    entries::Soft_Tech_Group_model_code,
    entries::FUJIAN_WIDEPLUS_PRECISION_INSTR_model_code,
    entries::ENOTEC_GmbH_model_code,
    entries::Val_Controls_AS_model_code,
    entries::Kurz_Instruments_model_code,
    entries::E_Senza_Technologies_model_code,
    entries::Crowcon_model_code,
    entries::GEORGIN_model_code,
    entries::Eldridge_Products_model_code,
    entries::DDTOP_model_code,
    entries::KSR_Kuebler_model_code,
    entries::Armstrong_Intl_model_code,
    entries::Hitachi_High_Tech_model_code,
    entries::AMFLOW_model_code,
    entries::Fluidwell_model_code,
};

}  // namespace dtm
