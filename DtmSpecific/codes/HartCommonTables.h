#pragma once

#include "DeviceModel/parameters/ParameterDefinition.h"

namespace dtm {

// Codes of the HART standard that are no device types, by parameter name.
// clang-format off
namespace entries {

constexpr CPossibleEnumValue company_identification_code[] = {
    {0, u"Standard"},
    {1, u"Acromag"},
    {2, u"Allen_Bradley"},
    {3, u"Ametek"},
    {4, u"Analog_Devices"},
    {5, u"ABB"},
    {6, u"Beckman"},
    {7, u"Bell_Microsensor"},
    {8, u"Bourns"},
    {9, u"Bristol_Babcock"},
    {10, u"Brooks_Instrument"},
    {11, u"Chessell"},
    {12, u"Combustion_Engineering"},
    {13, u"Daniel_Industries"},
    {14, u"Delta"},
    {15, u"Dieterich_Standard"},
    {16, u"Dohrmann"},
    {17, u"Endress_and_Hauser"},
    {18, u"ABB"},
    {19, u"Fisher_Controls"},
    {20, u"Foxboro"},
    {21, u"Fuji"},
    {22, u"ABB"},
    {23, u"Honeywell"},
    {24, u"ITT_Barton"},
    {25, u"Thermo_Measure_Tech"},
    {26, u"ABB"},
    {27, u"Leeds_and_Northrup"},
    {28, u"Leslie"},
    {29, u"M_System_Co"},
    {30, u"Measurex"},
    {31, u"Micro_Motion"},
    {32, u"Moore_Industries"},
    {33, u"Prime_Measurement_Products"},
    {34, u"Ohkura_Electric"},
    {35, u"Paine"},
    {36, u"Rochester_Instrument_Systems"},
    {37, u"Ronan"},
    {38, u"Rosemount"},
    {39, u"Peek_Measurement"},
    {40, u"Actaris_Neptune"},
    {41, u"Sensall"},
    {42, u"Siemens"},
    {43, u"Weed"},
    {44, u"Toshiba"},
    {45, u"Transmation"},
    {46, u"Rosemount_Analytical"},
    {47, u"Metso_Automation"},
    {48, u"Flowserve"},
    {49, u"Varec"},
    {50, u"Viatran"},
    {51, u"Delta_Weed"},
    {52, u"Westinghouse"},
    {53, u"Xomox"},
    {54, u"Yamatake"},
    {55, u"Yokogawa"},
    {56, u"Nuovo_Pignone"},
    {57, u"Promac"},
    {58, u"Exac_Corporation"},
    {59, u"Mobrey"},
    {60, u"Arcom_Control_Systems"},
    {61, u"Princo"},
    {62, u"Smar"},
    {63, u"Foxboro_Eckardt"},
    {64, u"Measurement_Technology"},
    {65, u"Applied_System_Technologies"},
    {66, u"Samson"},
    {67, u"Sparling_Instruments"},
    {68, u"Fireye"},
    {69, u"Krohne"},
    {70, u"Betz"},
    {71, u"Druck"},
    {72, u"SOR"},
    {73, u"Elcon_Instruments"},
    {74, u"Spirax_Sarco"},
    {75, u"Termiflex_Corporation"},
    {76, u"VAF_Instruments"},
    {77, u"Westlock_Controls"},
    {78, u"Drexelbrook"},
    {79, u"saab_tank_control"},
    {80, u"K_TEK"},
    {81, u"Sensidyne"},
    {82, u"Draeger"},
    {83, u"Raytek"},
    {84, u"Siemens_Milltronics_PI"},
    {85, u"BTG"},
    {86, u"Magnetrol"},
    {87, u"Metso_Automation"},
    {88, u"Siemens_Milltronics_PI"},
    {89, u"HELIOS"},
    {90, u"Anderson_Instrument_Company"},
    {91, u"INOR"},
    {92, u"ROBERTSHAW"},
    {93, u"PEPPERL_FUCHS"},
    {94, u"ACCUTECH"},
    {95, u"Flow_Measurement"},
    {96, u"Bourdon_Haenni"},
    {97, u"Knick"},
    {98, u"VEGA"},
    {99, u"MTS_Systems_Corp"},
    {100, u"Oval"},
    {101, u"Masoneilan_Dresser"},
    {102, u"Besta"},
    {103, u"Ohmart"},
    {104, u"Harold_Beck_and_Sons"},
    {105, u"rittmeyer_instrumentation"},
    {106, u"Rossel_Messtechnik"},
    {107, u"WIKA"},
    {108, u"Bopp_and_Reuther_Heinrichs"},
    {109, u"pr_eletronics"},
    {110, u"Rotork_Process_Controls"},
    {111, u"valcom"},
    {112, u"US_ELECTRIC_MOTORS"},
    {113, u"apparatebau_hundsbach"},
    {114, u"Dynisco"},
    {115, u"Terranova"},
    {116, u"DirectMeasurement"},
    {117, u"Klay"},
    {118, u"CiDRA"},
    {119, u"MMG_Automatiky_DTR"},
    {120, u"BuerkertFluidControlSystems"},
    {121, u"Venture_Measurement"},
    {122, u"PONDUS_INSTRUMENTS"},
    {123, u"ZAP_SA_Ostrow_Wielkopolski"},
    {124, u"GLI"},
    {125, u"Fisher_Rosemount_Perf_Tech"},
    {126, u"Paper_Machine_Components"},
    {127, u"Labom"},
    {128, u"Danfoss"},
    {129, u"Turbo"},
    {130, u"Tokyo_Keiso"},
    {131, u"SMC"},
    {132, u"Status_Instruments"},
    {133, u"Huakong"},
    {134, u"Duon_System"},
    {135, u"Vortek_Instruments_LLC"},
    {136, u"AG_Crosby"},
    {137, u"Action_Instruments"},
    {138, u"Keystone_Controls"},
    {139, u"Thermo_Electric_Co"},
    {140, u"ISE_Magtech"},
    {141, u"Rueger"},
    {142, u"Mettler_Toledo"},
    {143, u"Det_Tronics"},
    {144, u"Thermo_Measure_Tech"},
    {145, u"DeZURIK"},
    {146, u"Phase_Dynamics"},
    {147, u"WELLTECH_SHANGHAI"},
    {148, u"ENRAF"},
    {149, u"Fourtech_ASA"},
    {150, u"Brandt_Instruments"},
    {151, u"Nivelco"},
    {152, u"Camille_Bauer"},
    {153, u"Metran"},
    {154, u"Milton_Roy"},
    {155, u"PMV"},
    {156, u"Turck"},
    {157, u"Panametrics"},
    {158, u"Stahl"},
    {159, u"Analytical_Technology_Inc"},
    {160, u"FINT"},
    {161, u"BERTHOLD"},
    {162, u"InterCorr"},
    {163, u"China_BRICONTE"},
    {164, u"Electron_Machine"},
    {165, u"Sierra_Instruments"},
    {166, u"Fluid_Components"},
    {167, u"Solidat"},
    {168, u"Meriam_Instrument"},
    {169, u"Invensys"},
    {170, u"S_Products"},
    {171, u"Tyco_Valves_Controls"},
    {172, u"Micromatic_Instrument_AS"},
    {173, u"JTec_Associates"},
    {174, u"TRACERCO"},
    {175, u"Agar"},
    {176, u"Phoenix_Contact"},
    {177, u"Andean_Instruments"},
    {178, u"Amer_Level_Instr"},
    {179, u"Hawk"},
    {180, u"YTC"},
    {181, u"Pyromation_Inc"},
    {182, u"Satron_Instruments"},
    {183, u"Biffi"},
    {184, u"Shanghai_Automation_Instr"},
    {185, u"BD_Sensors"},
    {186, u"Andean_Instruments"},
    {187, u"Kemotron"},
    {188, u"APLISENS"},
    {189, u"Badger_Meter"},
    {190, u"HIMA"},
    {191, u"GP_50"},
    {192, u"Kongsberg_Maritime"},
    {193, u"ASASpA"},
    {194, u"Hengesbach"},
    {195, u"Lanlian_Instruments"},
    {196, u"Spectrum_Controls"},
    {197, u"Kajaani_Process_Measurements"},
    {198, u"FAFNIR"},
    {199, u"SICK_Engineering_GmbH"},
    {200, u"JSP_Nova_Paka"},
    {201, u"Mesacon"},
    {202, u"Spirax_Sarco_Italy"},
    {203, u"LJ_Technologies"},
    {204, u"Tecfluid_SA"},
    {205, u"Sailsors_Instruments"},
    {206, u"Roost"},
    {207, u"KOSO"},
    {208, u"MUK"},
    {209, u"GE_Energy"},
    {210, u"Honeywell_Analytics"},
    {211, u"HEINRICHS"},
    {212, u"SIC"},
    {213, u"HACH_LANGE"},
    {214, u"Exalon_Instruments"},
    {215, u"Faure_Herman"},
    {216, u"STI"},
    {217, u"Manometr_Kharkiv"},
    {218, u"Dalian_Instruments"},
    {219, u"Spectrex"},
    {220, u"SIPAI_Instruments"},
    {221, u"Advanced_Flow"},
    {222, u"REXA"},
    {223, u"Manufacturer_223"},
    {224, u"Manufacturer_Expansion"},
    {249, u"HART_Communication_Foundation"},
    {250, u"not_used"},
    {251, u"none"},
    {252, u"unknown"},
    {253, u"special"},
    {24576, u"ExSaf"},
    {24577, u"SEOJIN_INSTECH"},
    {24578, u"TASI_FLOW"},
    {24579, u"Daehan_Control"},
    {24580, u"APM"},
    {24581, u"ORANGE_INST_UK"},
    {24582, u"BARTEC"},
    {24583, u"Detcon"},
    {24584, u"Velmor"},
    {24585, u"METROVAL"},
    {24586, u"Etalon_Rus"},
    {24587, u"JOGLER"},
    {24588, u"KSB"},
    {24589, u"Richter_CT"},
    {24590, u"NET_SAFETY"},
    {24591, u"SECanada"},
    {24592, u"SUPCON"},
    {24593, u"DKK_TOA"},
    {24594, u"Dwyer_Instruments"},
    {24595, u"FineTek"},
    {24596, u"TopWorx"},
    {24597, u"HOFFER_FLOW_CNTRLS"},
    {24598, u"DUST_NETWORKS"},
    {24599, u"Forbes_Marshall"},
    {24600, u"All_Measures_Ltd"},
    {24601, u"MACTek"},
    {24602, u"CSI"},
    {24603, u"TC_Fluid_Control"},
    {24604, u"Rohrback_Cosasco"},
    {24605, u"AirSprite"},
    {24606, u"Microcyber"},
    {24607, u"TIG"},
    {24608, u"ifm_prover_Gmbh"},
    {24609, u"FLEXIM"},
    {24610, u"TOKIMEC"},
    {24611, u"SBEM"},
    {24612, u"SkoFlo_Industries"},
    {24613, u"StoneL_Corporation"},
    {24614, u"EUREKA_FLOW"},
    {24615, u"BEKA_associates"},
    {24616, u"CAPSTAR_AUTOMATION"},
    {24617, u"Pulsar"},
    {24618, u"Elemer"},
    {24619, u"Soft_Tech_Group"},
    {24620, u"FUJIAN_WIDEPLUS_PRECISION_INSTR"},
    {24621, u"ENOTEC_GmbH"},
    {24622, u"Val_Controls_AS"},
    {24623, u"Kurz_Instruments"},
    {24624, u"E_Senza_Technologies"},
    {24625, u"Crowcon"},
    {24626, u"GEORGIN"},
    {24627, u"Eldridge_Products"},
    {24628, u"DDTOP"},
    {24629, u"KSR_Kuebler"},
    {24630, u"Armstrong_Intl"},
    {24631, u"Hitachi_High_Tech"},
    {24632, u"AMFLOW"},
    {24633, u"Fluidwell"},
};

constexpr CPossibleEnumValue units_code[] = {
    {32, u"degC", u"degrees_celsius_help"},
    {33, u"degF", u"degrees_fahrenheit_help"},
    {34, u"degR", u"degrees_rankine_help"},
    {35, u"Kelvin", u"degrees_kelvin_help"},
    {1, u"InH2O", u"inches_of_water_68_degrees_F_help"},
    {2, u"InHg", u"inches_of_mercury_0_degrees_C_help"},
    {3, u"FtH2O", u"feet_of_water_68_degrees_F_help"},
    {4, u"mmH2O", u"millimeters_of_water_68_degrees_F_help"},
    {5, u"mmHg", u"millimeters_of_mercury_0_degrees_C_help"},
    {6, u"psi", u"pounds_per_square_inch_help"},
    {7, u"bar", u"bars_help"},
    {8, u"mbar", u"millibars_help"},
    {9, u"g_SqCm", u"grams_per_square_centimeter_help"},
    {10, u"kg_SqCm", u"kilograms_per_square_centimeter_help"},
    {11, u"PA", u"pascals_help"},
    {12, u"kPA", u"kilopascals_help"},
    {13, u"torr", u"torr_help"},
    {14, u"ATM", u"atmospheres_help"},
    {145, u"in_H2O_60_degrees_F", u"inches_of_water_60_degrees_F_help"},
    {237, u"mega_pascals", u"megapascals_help"},
    {238, u"in_H2O_4_degrees_C", u"inches_of_water_4_degrees_C_help"},
    {239, u"mm_H2O_4_degrees_C", u"millimeters_of_water_4_degrees_C_help"},
    {15, u"CuFt_min", u"cubic_feet_per_minute_help"},
    {16, u"gal_min", u"gallons_per_minute_help"},
    {17, u"l_min", u"liters_per_minute_help"},
    {18, u"ImpGal_min", u"imperial_gallons_per_minute_help"},
    {19, u"CuMtr_hr", u"cubic_meter_per_hour_help"},
    {22, u"gal_s", u"gallons_per_second_help"},
    {23, u"MillionGal_day", u"million_gallons_per_day_help"},
    {24, u"l_s", u"liters_per_second_help"},
    {25, u"MilL_day", u"million_liters_per_day_help"},
    {26, u"CuFt_s", u"cubic_feet_per_second_help"},
    {27, u"CuFt_day", u"cubic_feet_per_day_help"},
    {28, u"CuMtr_s", u"cubic_meters_per_second_help"},
    {29, u"CuMtr_day", u"cubic_meters_per_day_help"},
    {30, u"ImpGal_hr", u"imperial_gallons_per_hour_help"},
    {31, u"ImpGal_day", u"imperial_gallons_per_day_help"},
    {121, u"normal_cubic_meter_per_hour", u"normal_cubic_meter_per_hour_help"},
    {122, u"normal_liter_per_hour", u"normal_liter_per_hour_help"},
    {123, u"standard_cubic_feet_per_minute", u"standard_cubic_feet_per_minute_help"},
    {130, u"CuFt_hr", u"cubic_feet_per_hour_help"},
    {131, u"CuMtr_min", u"cubic_meters_per_minute_help"},
    {132, u"bbl_s", u"barrels_per_second_help"},
    {133, u"bbl_min", u"barrels_per_minute_help"},
    {134, u"bbl_hr", u"barrels_per_hour_help"},
    {135, u"bbl_day", u"barrels_per_day_help"},
    {136, u"gal_hr", u"gallons_per_hour_help"},
    {137, u"ImpGal_s", u"imperial_gallons_per_second_help"},
    {138, u"l_hr", u"liters_per_hour_help"},
    {235, u"gallons_per_day", u"gallons_per_day_help"},
    {20, u"ft_s", u"feet_per_second_help"},
    {21, u"mtr_s", u"meters_per_second_help"},
    {114, u"in_s", u"inches_per_second_help"},
    {115, u"in_min", u"inches_per_minute_help"},
    {116, u"ft_min", u"feet_per_minute_help"},
    {120, u"mtr_hr", u"meters_per_hour_help"},
    {40, u"gal", u"gallons_help"},
    {41, u"liter", u"liters_help"},
    {42, u"ImpGal", u"imperial_gallons_help"},
    {43, u"CuMtr", u"cubic_meters_help"},
    {46, u"bbl", u"barrels_help"},
    {110, u"bush", u"bushels_help"},
    {111, u"CuYd", u"cubic_yards_help"},
    {112, u"CuFt", u"cubic_feet_help"},
    {113, u"CuIn", u"cubic_inches_help"},
    {124, u"bbl_liq", u"bbl_liq_help"},
    {166, u"normal_cubic_meter", u"normal_cubic_meter_help"},
    {167, u"normal_liter", u"normal_liter_help"},
    {168, u"standard_cubic_feet", u"standard_cubic_feet_help"},
    {236, u"hecto_liter", u"hectoliters_help"},
    {44, u"ft", u"feet_help"},
    {45, u"meter", u"meters_help"},
    {47, u"in", u"inches_help"},
    {48, u"cm", u"centimeters_help"},
    {49, u"mm", u"millimeters_help"},
    {50, u"min", u"minutes_help"},
    {51, u"sec", u"seconds_help"},
    {52, u"hr", u"hours_help"},
    {53, u"day", u"days_help"},
    {60, u"gram", u"grams_help"},
    {61, u"kg", u"kilograms_help"},
    {62, u"MetTon", u"metric_tons_help"},
    {63, u"lb", u"pounds_help"},
    {64, u"ShTon", u"short_tons_help"},
    {65, u"LTon", u"long_tons_help"},
    {125, u"ounce", u"ounce_help"},
    {70, u"g_s", u"grams_per_second_help"},
    {71, u"g_min", u"grams_per_minute_help"},
    {72, u"g_hr", u"grams_per_hour_help"},
    {73, u"kg_s", u"kilograms_per_second_help"},
    {74, u"kg_min", u"kilograms_per_minute_help"},
    {75, u"kg_hr", u"kilograms_per_hour_help"},
    {76, u"kg_day", u"kilograms_per_day_help"},
    {77, u"MetTon_min", u"metric_tons_per_minute_help"},
    {78, u"MetTon_hr", u"metric_tons_per_hour_help"},
    {79, u"MetTon_day", u"metric_tons_per_day_help"},
    {80, u"lb_s", u"pounds_per_second_help"},
    {81, u"lb_min", u"pounds_per_minute_help"},
    {82, u"lb_hr", u"pounds_per_hour_help"},
    {83, u"lb_day", u"pounds_per_day_help"},
    {84, u"ShTon_min", u"short_tons_per_minute_help"},
    {85, u"ShTon_hr", u"short_tons_per_hour_help"},
    {86, u"ShTon_day", u"short_tons_per_day_help"},
    {87, u"LTon_hr", u"long_tons_per_hour_help"},
    {88, u"LTon_day", u"long_tons_per_day_help"},
    {90, u"SGU", u"specific_gravity_units_help"},
    {91, u"g_CuCm", u"grams_per_cubic_centimeter_help"},
    {92, u"kg_CuMtr", u"kilograms_per_cubic_meter_help"},
    {93, u"lb_gal", u"pounds_per_gallon_help"},
    {94, u"lb_CuFt", u"pounds_per_cubic_foot_help"},
    {95, u"g_ml", u"grams_per_milliliter_help"},
    {96, u"kg_l", u"kilograms_per_liter_help"},
    {97, u"g_l", u"grams_per_liter_help"},
    {98, u"lb_CuIn", u"pounds_per_cubic_inch_help"},
    {99, u"ShTon_CuYd", u"short_tons_per_cubic_yard_help"},
    {100, u"degTwad", u"degrees_twaddell_help"},
    {102, u"degBaum_hv", u"degrees_baume_heavy_help"},
    {103, u"degBaum_lt", u"degrees_baume_light_help"},
    {104, u"degAPI", u"degrees_API_help"},
    {146, u"ug_l", u"ug_l_help"},
    {147, u"ug_m3", u"ug_m3_help"},
    {54, u"centi_stokes", u"centistokes_help"},
    {55, u"cpoise", u"centipoise_help"},
    {36, u"mV", u"millivolts_help"},
    {58, u"v", u"volts_help"},
    {39, u"mA", u"milliamperes_help"},
    {37, u"Ohm", u"ohms_help"},
    {163, u"kOhm", u"kohms_help"},
    {69, u"newton_meter", u"newton_meter_help"},
    {89, u"deka_therm", u"deka_therm_help"},
    {126, u"foot_pound_force", u"foot_pound_force_help"},
    {128, u"kilo_watt_hour", u"kilo_watt_hour_help"},
    {162, u"mega_calorie", u"mega_calorie_help"},
    {164, u"mega_joule", u"mega_joule_help"},
    {165, u"british_thermal_unit", u"british_thermal_unit_help"},
    {127, u"kilo_watt", u"kilo_watt_help"},
    {129, u"horsepower", u"horsepower_help"},
    {140, u"mega_calorie_per_hour", u"mega_calorie_per_hour_help"},
    {141, u"mega_joule_per_hour", u"mega_joule_per_hour_help"},
    {142, u"british_thermal_unit_per_hour", u"british_thermal_unit_per_hour_help"},
    {117, u"deg_s", u"degrees_per_second_help"},
    {118, u"rev_s", u"revolutions_per_second_help"},
    {119, u"rpm", u"revolutions_per_minute_help"},
    {38, u"Hz", u"hertz_help"},
    {56, u"uMho", u"microsiemens_help"},
    {57, u"Percent", u"percent_help"},
    {59, u"pH", u"pH_help"},
    {66, u"mSiemen_cm", u"milli_siemens_per_centimeter_help"},
    {67, u"uSiemen_cm", u"micro_siemens_per_centimeter_help"},
    {68, u"newton", u"newton_help"},
    {101, u"degBrix", u"degrees_brix_help"},
    {105, u"Percent_sol_wt", u"percent_solids_per_weight_help"},
    {106, u"Percent_sol_vol", u"percent_solids_per_volume_help"},
    {107, u"degBall", u"degrees_balling_help"},
    {108, u"proof_vol", u"proof_per_volume_help"},
    {109, u"proof_mass", u"proof_per_mass_help"},
    {139, u"parts_per_million", u"parts_per_million_help"},
    {143, u"degrees", u"degrees_help"},
    {144, u"radian", u"radian_help"},
    {148, u"percent_consistency", u"percent_consistency_help"},
    {149, u"volume_percent", u"volume_percent_help"},
    {150, u"percent_StmQual", u"percent_steam_quality_help"},
    {151, u"Ftin16"},
    {152, u"CuFt_lb", u"cubic_feet_per_pound_help"},
    {153, u"pico_farads", u"picofarads_help"},
    {154, u"ml_l", u"ml_l_help"},
    {155, u"ul_l", u"ul_l_help"},
    {160, u"Percent_plato", u"percent_plato_help"},
    {161, u"percent_lel", u"percent_lel_help"},
    {169, u"ppb", u"ppb_help"},
    {250, u"not_used"},
    {251, u"none"},
    {252, u"unknown"},
    {253, u"special"},
};

constexpr CPossibleEnumValue units_code_temperature[] = {
    {32, u"degC", u"degrees_celsius_help"},
    {33, u"degF", u"degrees_fahrenheit_help"},
    {34, u"degR", u"degrees_rankine_help"},
    {35, u"Kelvin", u"degrees_kelvin_help"},
};

constexpr CPossibleEnumValue units_code_pressure[] = {
    {1, u"InH2O", u"inches_of_water_68_degrees_F_help"},
    {2, u"InHg", u"inches_of_mercury_0_degrees_C_help"},
    {3, u"FtH2O", u"feet_of_water_68_degrees_F_help"},
    {4, u"mmH2O", u"millimeters_of_water_68_degrees_F_help"},
    {5, u"mmHg", u"millimeters_of_mercury_0_degrees_C_help"},
    {6, u"psi", u"pounds_per_square_inch_help"},
    {7, u"bar", u"bars_help"},
    {8, u"mbar", u"millibars_help"},
    {9, u"g_SqCm", u"grams_per_square_centimeter_help"},
    {10, u"kg_SqCm", u"kilograms_per_square_centimeter_help"},
    {11, u"PA", u"pascals_help"},
    {12, u"kPA", u"kilopascals_help"},
    {13, u"torr", u"torr_help"},
    {14, u"ATM", u"atmospheres_help"},
    {145, u"in_H2O_60_degrees_F", u"inches_of_water_60_degrees_F_help"},
    {170, u"cm_H20_4_degrees_C", u"centimeters_of_water_4_degrees_C_help"},
    {171, u"m_H20_4_degrees_C", u"meters_of_water_4_degrees_C_help"},
    {172, u"cm_Hg_0_degrees_C", u"centimeters_of_mercury_0_degrees_C_help"},
    {173, u"lb_SqFt", u"pounds_square_foot_help"},
    {174, u"hPa", u"hPa_help"},
    {175, u"lb_SqIn_abs", u"pounds_square_inch_absolute_help"},
    {176, u"kg_Sqm", u"kilograms_per_square_meter_help"},
    {177, u"ft_H20_4_degrees_C", u"feet_of_water_4_degrees_C_help"},
    {178, u"ft_H2O_60_degrees_F", u"feet_of_water_60_degrees_F_help"},
    {179, u"m_Hg_0_degrees_C", u"meters_of_mercury_0_degrees_C_help"},
    {237, u"mega_pascals", u"megapascals_help"},
    {238, u"in_H2O_4_degrees_C", u"inches_of_water_4_degrees_C_help"},
    {239, u"mm_H2O_4_degrees_C", u"millimeters_of_water_4_degrees_C_help"},
};

constexpr CPossibleEnumValue units_code_volumetric_flow[] = {
    {15, u"CuFt_min", u"cubic_feet_per_minute_help"},
    {16, u"gal_min", u"gallons_per_minute_help"},
    {17, u"l_min", u"liters_per_minute_help"},
    {18, u"ImpGal_min", u"imperial_gallons_per_minute_help"},
    {19, u"CuMtr_hr", u"cubic_meter_per_hour_help"},
    {22, u"gal_s", u"gallons_per_second_help"},
    {23, u"MillionGal_day", u"million_gallons_per_day_help"},
    {24, u"l_s", u"liters_per_second_help"},
    {25, u"MilL_day", u"million_liters_per_day_help"},
    {26, u"CuFt_s", u"cubic_feet_per_second_help"},
    {27, u"CuFt_day", u"cubic_feet_per_day_help"},
    {28, u"CuMtr_s", u"cubic_meters_per_second_help"},
    {29, u"CuMtr_day", u"cubic_meters_per_day_help"},
    {30, u"ImpGal_hr", u"imperial_gallons_per_hour_help"},
    {31, u"ImpGal_day", u"imperial_gallons_per_day_help"},
    {121, u"normal_cubic_meter_per_hour", u"normal_cubic_meter_per_hour_help"},
    {122, u"normal_liter_per_hour", u"normal_liter_per_hour_help"},
    {123, u"standard_cubic_feet_per_minute", u"standard_cubic_feet_per_minute_help"},
    {130, u"CuFt_hr", u"cubic_feet_per_hour_help"},
    {131, u"CuMtr_min", u"cubic_meters_per_minute_help"},
    {132, u"bbl_s", u"barrels_per_second_help"},
    {133, u"bbl_min", u"barrels_per_minute_help"},
    {134, u"bbl_hr", u"barrels_per_hour_help"},
    {135, u"bbl_day", u"barrels_per_day_help"},
    {136, u"gal_hr", u"gallons_per_hour_help"},
    {137, u"ImpGal_s", u"imperial_gallons_per_second_help"},
    {138, u"l_hr", u"liters_per_hour_help"},
    {170, u"beer_bbl_s", u"beer_barrels_per_second_help"},
    {171, u"beer_bbl_min", u"beer_barrels_per_minute_help"},
    {172, u"beer_bbl_hour", u"beer_barrels_per_hour_help"},
    {173, u"beer_bbl_day", u"beer_barrels_per_day_help"},
    {174, u"normal_liter_per_day", u"normal_liter_per_day_help"},
    {175, u"normal_liter_per_min", u"normal_liter_per_minute_help"},
    {176, u"normal_liter_per_s", u"normal_liter_per_second_help"},
    {177, u"standard_liter_per_day", u"standard_liter_per_day_help"},
    {178, u"standard_liter_per_hour", u"standard_liter_per_hour_help"},
    {179, u"standard_liter_per_min", u"standard_liter_per_minute_help"},
    {180, u"standard_liter_per_s", u"standard_liter_per_second_help"},
    {181, u"normal_cubic_meter_per_day", u"normal_cubic_meter_per_day_help"},
    {182, u"normal_cubic_meter_per_min", u"normal_cubic_meter_per_minute_help"},
    {183, u"normal_cubic_meter_per_s", u"normal_cubic_meter_per_second_help"},
    {184, u"standard_cubic_feet_per_day", u"standard_cubic_feet_per_day_help"},
    {185, u"standard_cubic_feet_per_hour", u"standard_cubic_feet_per_hour_help"},
    {186, u"standard_cubic_feet_per_s", u"standard_cubic_feet_per_second_help"},
    {187, u"standard_cubic_meter_per_day", u"standard_cubic_meter_per_day_help"},
    {188, u"standard_cubic_meter_per_hour", u"standard_cubic_meter_per_hour_help"},
    {189, u"standard_cubic_meter_per_min", u"standard_cubic_meter_per_minute_help"},
    {190, u"standard_cubic_meter_per_s", u"standard_cubic_meter_per_second_help"},
    {235, u"gallons_per_day", u"gallons_per_day_help"},
};

constexpr CPossibleEnumValue units_code_velocity[] = {
    {20, u"ft_s", u"feet_per_second_help"},
    {21, u"mtr_s", u"meters_per_second_help"},
    {114, u"in_s", u"inches_per_second_help"},
    {115, u"in_min", u"inches_per_minute_help"},
    {116, u"ft_min", u"feet_per_minute_help"},
    {120, u"mtr_hr", u"meters_per_hour_help"},
};

constexpr CPossibleEnumValue units_code_volume[] = {
    {40, u"gal", u"gallons_help"},
    {41, u"liter", u"liters_help"},
    {42, u"ImpGal", u"imperial_gallons_help"},
    {43, u"CuMtr", u"cubic_meters_help"},
    {46, u"bbl", u"barrels_help"},
    {110, u"bush", u"bushels_help"},
    {111, u"CuYd", u"cubic_yards_help"},
    {112, u"CuFt", u"cubic_feet_help"},
    {113, u"CuIn", u"cubic_inches_help"},
    {124, u"bbl_liq", u"bbl_liq_help"},
    {166, u"normal_cubic_meter", u"normal_cubic_meter_help"},
    {167, u"normal_liter", u"normal_liter_help"},
    {168, u"standard_cubic_feet", u"standard_cubic_feet_help"},
    {170, u"beer_bbl", u"beer_bbl_help"},
    {171, u"standard_liter", u"standard_liter_help"},
    {172, u"standard_cubic_meter", u"standard_cubic_meter_help"},
    {236, u"hecto_liter", u"hectoliters_help"},
};

constexpr CPossibleEnumValue units_code_length[] = {
    {44, u"ft", u"feet_help"},
    {45, u"meter", u"meters_help"},
    {47, u"in", u"inches_help"},
    {48, u"cm", u"centimeters_help"},
    {49, u"mm", u"millimeters_help"},
    {151, u"Ftin16"},
};

constexpr CPossibleEnumValue units_code_time[] = {
    {50, u"min", u"minutes_help"},
    {51, u"sec", u"seconds_help"},
    {52, u"hr", u"hours_help"},
    {53, u"day", u"days_help"},
};

constexpr CPossibleEnumValue units_code_mass[] = {
    {60, u"gram", u"grams_help"},
    {61, u"kg", u"kilograms_help"},
    {62, u"MetTon", u"metric_tons_help"},
    {63, u"lb", u"pounds_help"},
    {64, u"ShTon", u"short_tons_help"},
    {65, u"LTon", u"long_tons_help"},
    {125, u"ounce", u"ounce_help"},
};

constexpr CPossibleEnumValue units_code_mass_flow[] = {
    {70, u"g_s", u"grams_per_second_help"},
    {71, u"g_min", u"grams_per_minute_help"},
    {72, u"g_hr", u"grams_per_hour_help"},
    {73, u"kg_s", u"kilograms_per_second_help"},
    {74, u"kg_min", u"kilograms_per_minute_help"},
    {75, u"kg_hr", u"kilograms_per_hour_help"},
    {76, u"kg_day", u"kilograms_per_day_help"},
    {77, u"MetTon_min", u"metric_tons_per_minute_help"},
    {78, u"MetTon_hr", u"metric_tons_per_hour_help"},
    {79, u"MetTon_day", u"metric_tons_per_day_help"},
    {80, u"lb_s", u"pounds_per_second_help"},
    {81, u"lb_min", u"pounds_per_minute_help"},
    {82, u"lb_hr", u"pounds_per_hour_help"},
    {83, u"lb_day", u"pounds_per_day_help"},
    {84, u"ShTon_min", u"short_tons_per_minute_help"},
    {85, u"ShTon_hr", u"short_tons_per_hour_help"},
    {86, u"ShTon_day", u"short_tons_per_day_help"},
    {87, u"LTon_hr", u"long_tons_per_hour_help"},
    {88, u"LTon_day", u"long_tons_per_day_help"},
};

constexpr CPossibleEnumValue units_code_mass_per_volume[] = {
    {90, u"SGU", u"specific_gravity_units_help"},
    {91, u"g_CuCm", u"grams_per_cubic_centimeter_help"},
    {92, u"kg_CuMtr", u"kilograms_per_cubic_meter_help"},
    {93, u"lb_gal", u"pounds_per_gallon_help"},
    {94, u"lb_CuFt", u"pounds_per_cubic_foot_help"},
    {95, u"g_ml", u"grams_per_milliliter_help"},
    {96, u"kg_l", u"kilograms_per_liter_help"},
    {97, u"g_l", u"grams_per_liter_help"},
    {98, u"lb_CuIn", u"pounds_per_cubic_inch_help"},
    {99, u"ShTon_CuYd", u"short_tons_per_cubic_yard_help"},
    {100, u"degTwad", u"degrees_twaddell_help"},
    {102, u"degBaum_hv", u"degrees_baume_heavy_help"},
    {103, u"degBaum_lt", u"degrees_baume_light_help"},
    {104, u"degAPI", u"degrees_API_help"},
    {146, u"ug_l", u"ug_l_help"},
    {147, u"ug_m3", u"ug_m3_help"},
    {148, u"percent_consistency", u"percent_consistency_help"},
    {170, u"mg_l", u"mg_l_help"},
};

constexpr CPossibleEnumValue units_code_viscosity[] = {
    {54, u"centi_stokes", u"centistokes_help"},
    {55, u"cpoise", u"centipoise_help"},
};

constexpr CPossibleEnumValue units_code_angular_velocity[] = {
    {117, u"deg_s", u"degrees_per_second_help"},
    {118, u"rev_s", u"revolutions_per_second_help"},
    {119, u"rpm", u"revolutions_per_minute_help"},
};

constexpr CPossibleEnumValue units_code_energy[] = {
    {69, u"newton_meter", u"newton_meter_help"},
    {89, u"deka_therm", u"deka_therm_help"},
    {126, u"foot_pound_force", u"foot_pound_force_help"},
    {128, u"kilo_watt_hour", u"kilo_watt_hour_help"},
    {162, u"mega_calorie", u"mega_calorie_help"},
    {164, u"mega_joule", u"mega_joule_help"},
    {165, u"british_thermal_unit", u"british_thermal_unit_help"},
};

constexpr CPossibleEnumValue units_code_force[] = {
    {68, u"newton", u"newton_help"},
};

constexpr CPossibleEnumValue units_code_power[] = {
    {127, u"kilo_watt", u"kilo_watt_help"},
    {129, u"horsepower", u"horsepower_help"},
    {140, u"mega_calorie_per_hour", u"mega_calorie_per_hour_help"},
    {141, u"mega_joule_per_hour", u"mega_joule_per_hour_help"},
    {142, u"british_thermal_unit_per_hour", u"british_thermal_unit_per_hour_help"},
};

constexpr CPossibleEnumValue units_code_frequency[] = {
    {38, u"Hz", u"hertz_help"},
};

constexpr CPossibleEnumValue units_code_analytical[] = {
    {57, u"Percent", u"percent_help"},
    {59, u"pH", u"pH_help"},
    {150, u"percent_StmQual", u"percent_steam_quality_help"},
    {160, u"Percent_plato", u"percent_plato_help"},
    {161, u"percent_lel", u"percent_lel_help"},
};

constexpr CPossibleEnumValue units_code_capacitance[] = {
    {153, u"pico_farads", u"picofarads_help"},
};

constexpr CPossibleEnumValue units_code_emf[] = {
    {36, u"mV", u"millivolts_help"},
    {58, u"v", u"volts_help"},
};

constexpr CPossibleEnumValue units_code_current[] = {
    {39, u"mA", u"milliamperes_help"},
};

constexpr CPossibleEnumValue units_code_resistance[] = {
    {37, u"Ohm", u"ohms_help"},
    {163, u"kOhm", u"kohms_help"},
    {170, u"mega_ohm", u"mega_ohm_help"},
    {171, u"OhmCm", u"ohm_centimeter_help"},
    {172, u"kOhmCm", u"kilo_ohm_centimeter_help"},
    {173, u"mega_ohmCm", u"mega_ohm_centimeter_help"},
};

constexpr CPossibleEnumValue units_code_angle[] = {
    {143, u"degrees", u"degrees_help"},
    {144, u"radian", u"radian_help"},
};

constexpr CPossibleEnumValue units_code_conductance[] = {
    {56, u"uMho", u"microsiemens_help"},
    {66, u"mSiemen_cm", u"milli_siemens_per_centimeter_help"},
    {67, u"uSiemen_cm", u"micro_siemens_per_centimeter_help"},
};

constexpr CPossibleEnumValue units_code_volume_per_volume[] = {
    {149, u"volume_percent", u"volume_percent_help"},
    {154, u"ml_l", u"ml_l_help"},
    {155, u"ul_l", u"ul_l_help"},
};

constexpr CPossibleEnumValue units_code_volume_per_mass[] = {
    {107, u"degBall", u"degrees_balling_help"},
    {152, u"CuFt_lb", u"cubic_feet_per_pound_help"},
};

constexpr CPossibleEnumValue units_code_concentration[] = {
    {101, u"degBrix", u"degrees_brix_help"},
    {105, u"Percent_sol_wt", u"percent_solids_per_weight_help"},
    {106, u"Percent_sol_vol", u"percent_solids_per_volume_help"},
    {108, u"proof_vol", u"proof_per_volume_help"},
    {109, u"proof_mass", u"proof_per_mass_help"},
    {139, u"parts_per_million", u"parts_per_million_help"},
    {169, u"ppb", u"ppb_help"},
    {170, u"ppth", u"ppth_help"},
};

constexpr CPossibleEnumValue units_code_acceleration[] = {
    {170, u"g", u"g_help"},
    {171, u"ft_Sqs", u"feet_per_square_second_help"},
    {172, u"m_Sqs", u"meters_per_square_second_help"},
};

constexpr CPossibleEnumValue transfer_function_code[] = {
    {0, u"linear", u"linear_help"},
    {1, u"square_root", u"square_root_help"},
    {2, u"square_root_to_the_third_power_sup", u"square_root_third_power_help"},
    {3, u"square_root_to_the_fifth_power_sup", u"square_root_fifth_power_help"},
    {4, u"special_curve", u"special_curve_help"},
    {5, u"square", u"square_help"},
    {230, u"discrete_switch", u"discrete_switch_help"},
    {231, u"square_root_plus_special_curve", u"square_root_plus_special_curve_help"},
    {232, u"square_root_to_the_third_power_plus_special_curve", u"square_root_third_power_plus_special_curve_help"},
    {233, u"square_root_to_the_fifth_power_plus_special_curve", u"square_root_fifth_power_plus_special_curve_help"},
    {250, u"not_used"},
    {251, u"none"},
    {252, u"unknown"},
    {253, u"special"},
};

constexpr CPossibleEnumValue material_code[] = {
    {0, u"carbon_steel", u"carbon_steel_help"},
    {1, u"stainless_steel_304", u"stainless_steel_304_help"},
    {2, u"stainless_steel_316", u"stainless_steel_316_help"},
    {3, u"hastelloy_c", u"hastelloy_c_help"},
    {4, u"monel", u"monel_help"},
    {5, u"tantalum", u"tantalum_help"},
    {6, u"titanium", u"titanium_help"},
    {7, u"pt_ir", u"platinum_iridium_help"},
    {8, u"alloy_20", u"alloy_20_help"},
    {9, u"co_cr_ni", u"cobalt_chromium_nickel_help"},
    {10, u"ptfe", u"ptfe_teflon_help"},
    {11, u"vito", u"viton_help"},
    {12, u"buna_n", u"buna_n_help"},
    {13, u"ethyl_prop", u"ethyl_prop_help"},
    {14, u"urethane", u"urethane_help"},
    {15, u"gold_monel", u"gold_monel_help"},
    {16, u"tefzel", u"tefzel_help"},
    {17, u"ryton", u"ryton_help"},
    {18, u"ceramic", u"ceramic_help"},
    {19, u"stainless_steel_316l_sup", u"stainless_steel_316l_help"},
    {20, u"pvc", u"pvc_help"},
    {21, u"nitrile_rubber", u"nitrile_rubber_help"},
    {22, u"kalrez", u"kalrez_help"},
    {23, u"inconel", u"inconel_help"},
    {24, u"kynar", u"kynar_help"},
    {25, u"aluminium", u"aluminum_help"},
    {26, u"nickel", u"nickel_help"},
    {27, u"fep", u"fep_help"},
    {28, u"stainless_steel_316_ti", u"stainless_steel_316_ti_help"},
    {30, u"hastelloy_c276", u"hastelloy_c_276_help"},
    {31, u"klinger_c4401", u"klinger_c4401_help"},
    {32, u"thermotork", u"thermotork_help"},
    {33, u"grafoil", u"grafoil_help"},
    {34, u"ptfe_coated_316l_sst", u"ptfe_coated_316l_sst_help"},
    {35, u"gold_plated_hastelloy_c276", u"gold_plated_hastelloy_c276_help"},
    {36, u"ptfe_glass", u"ptfe_glass_help"},
    {37, u"ptfe_graphite", u"ptfe_graphite_help"},
    {38, u"aflas", u"aflas_help"},
    {234, u"PTFE_hastelloy", u"PTFE_hastelloy_help"},
    {235, u"stainless_steel_CF_8M", u"stainless_steel_CF_8M_help"},
    {236, u"hastelloy_sst", u"hastelloy_sst_help"},
    {237, u"gold_plated_sst", u"gold_plated_sst_help"},
    {239, u"monel_400", u"monel_400_help"},
    {250, u"not_used"},
    {251, u"none"},
    {252, u"unknown"},
    {253, u"special"},
};

constexpr CPossibleEnumValue alarm_selection_code[] = {
    {0, u"high", u"high_help"},
    {1, u"low", u"low_help"},
    {239, u"hold_last_output_value", u"hold_last_output_value_help"},
    {250, u"not_used"},
    {251, u"none"},
    {252, u"unknown"},
    {253, u"special"},
};

constexpr CPossibleEnumValue write_protect_code[] = {
    {0, u"no", u"not_write_protected"},
    {1, u"yes", u"write_protected"},
    {250, u"not_used"},
    {251, u"none"},
    {252, u"unknown"},
    {253, u"special"},
};

constexpr CPossibleEnumValue burst_mode_control_code[] = {
    {0, u"off"},
    {1, u"burst_mode_control_code_1_EnumDescr"},
    {2, u"burst_mode_control_code_2_EnumDescr"},
    {3, u"burst_mode_control_code_3_EnumDescr"},
    {250, u"reserved"},
    {251, u"reserved"},
    {252, u"reserved"},
    {253, u"reserved"},
};

constexpr CPossibleEnumValue physical_signaling_codes[] = {
    {0, u"bell_202_current"},
    {1, u"bell_202_voltage"},
    {2, u"rs_485"},
    {3, u"rs_232", u"rs_232_help"},
    {4, u"physical_signaling_codes_4_EnumDescr", u"physical_signaling_codes_4_EnumHelp"},
    {6, u"special"},
};

constexpr CPossibleEnumValue flag_assignment[] = {
    {1, u"Multisens_Dev", u"multi_sensor_fld_dev"},
    {2, u"EEPROM_Ctrl"},
    {4, u"protocol_bridge_device"},
    {8, u"flag_assignment_8_EnumDescr"},
    {64, u"psk_capable_device"},
    {128, u"psk_loop_current_disabled"},
};

constexpr CPossibleEnumValue operating_mode_code[] = {
    {0, u"reserved"},
    {250, u"reserved"},
    {251, u"reserved"},
    {252, u"reserved"},
    {253, u"reserved"},
};

constexpr CPossibleEnumValue analog_output_numbers_code[] = {
    {0, u"analog_output_numbers_code_0_EnumDescr", u"analog_output_numbers_code_0_EnumHelp"},
    {1, u"analog_output_numbers_code_1_EnumDescr", u"analog_output_numbers_code_1_EnumHelp"},
    {2, u"analog_output_numbers_code_2_EnumDescr", u"analog_output_numbers_code_2_EnumHelp"},
    {3, u"analog_output_numbers_code_3_EnumDescr", u"analog_output_numbers_code_3_EnumHelp"},
    {4, u"analog_output_numbers_code_4_EnumDescr", u"analog_output_numbers_code_4_EnumHelp"},
};

constexpr CPossibleEnumValue loop_current_mode_codes[] = {
    {0, u"disabled_loop_current_mode"},
    {1, u"enabled_loop_current_mode"},
};

constexpr CPossibleEnumValue extended_device_status_codes[] = {
    {1, u"maintenance_required"},
    {2, u"device_variable_alert"},
    {4, u"extended_device_status_codes_4_EnumDescr"},
};

constexpr CPossibleEnumValue lock_device_codes[] = {
    {0, u"unlock"},
    {1, u"temporary_lock"},
    {2, u"permanent_lock"},
    {3, u"lock_device_codes_3_EnumDescr"},
};

constexpr CPossibleEnumValue write_device_variable_codes[] = {
    {0, u"normal_device_variable"},
    {1, u"fix_value"},
};

constexpr CPossibleEnumValue device_variable_family_codes[] = {
    {4, u"temperature_family"},
    {5, u"pressure_family"},
    {6, u"actuator_family"},
    {7, u"simple_pid_family"},
    {8, u"ph_family"},
    {9, u"conductivity_family"},
    {10, u"totalizer_family"},
    {11, u"level_family"},
    {12, u"vortex_flow_family"},
    {13, u"mag_flow_family"},
    {14, u"coriolis_flow_family"},
    {250, u"not_used"},
};

constexpr CPossibleEnumValue device_variable_classification_codes[] = {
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
    {92, u"level_classification"},
    {93, u"vortex_flow_classification"},
    {94, u"mag_flow_classification"},
    {95, u"coriolis_flow_classification"},
    {96, u"acceleration_classification"},
};

constexpr CPossibleEnumValue trim_point_codes[] = {
    {0, u"trim_point_codes_0_EnumDescr"},
    {1, u"lower_trim_point_supported"},
    {2, u"upper_trim_point_supported"},
    {3, u"lower_and_upper_trim_point_supported"},
};

constexpr CPossibleEnumValue capture_mode_codes[] = {
    {0, u"disabled_capture"},
    {1, u"enabled_capture_from_specified_field_device"},
    {2, u"enabled_capture_from_back_messages"},
};

constexpr CPossibleEnumValue physical_layer_type_codes[] = {
    {0, u"asynchronous_fsk"},
    {1, u"synchronous_psk"},
};

constexpr CPossibleEnumValue lock_device_status_codes[] = {
    {1, u"device_is_locked"},
    {2, u"lock_is_permanent"},
    {4, u"locked_by_primary_master"},
    {8, u"lock_device_status_codes_8_EnumDescr"},
    {16, u"lock_device_status_codes_16_EnumDescr"},
};

constexpr CPossibleEnumValue analog_channel_flags[] = {
    {0, u"analog_channel_flags_0_EnumDescr"},
    {1, u"analog_channel_flags_1_EnumDescr"},
};

constexpr CPossibleEnumValue analog_channel_saturated_codes[] = {
    {1, u"analog_channel_saturated_codes_1_EnumDescr"},
    {2, u"analog_channel_saturated_codes_2_EnumDescr"},
    {4, u"analog_channel_saturated_codes_4_EnumDescr"},
    {8, u"analog_channel_saturated_codes_8_EnumDescr"},
};

constexpr CPossibleEnumValue analog_channel_fixed_codes[] = {
    {1, u"analog_channel_fixed_codes_1_EnumDescr"},
    {2, u"analog_channel_fixed_codes_2_EnumDescr"},
    {4, u"analog_channel_fixed_codes_4_EnumDescr"},
    {8, u"analog_channel_fixed_codes_8_EnumDescr"},
};

constexpr CPossibleEnumValue standardized_status_0_codes[] = {
    {1, u"standardized_status_0_codes_1_EnumDescr", u"standardized_status_0_codes_1_EnumHelp"},
    {2, u"standardized_status_0_codes_2_EnumDescr", u"standardized_status_0_codes_2_EnumHelp"},
    {4, u"standardized_status_0_codes_4_EnumDescr", u"standardized_status_0_codes_4_EnumHelp"},
    {8, u"standardized_status_0_codes_8_EnumDescr", u"standardized_status_0_codes_8_EnumHelp"},
    {16, u"standardized_status_0_codes_16_EnumDescr", u"standardized_status_0_codes_16_EnumHelp"},
    {32, u"standardized_status_0_codes_32_EnumDescr", u"standardized_status_0_codes_32_EnumHelp"},
    {64, u"standardized_status_0_codes_64_EnumDescr", u"standardized_status_0_codes_64_EnumHelp"},
};

constexpr CPossibleEnumValue standardized_status_1_codes[] = {
    {1, u"reserved"},
};

constexpr CPossibleEnumValue standardized_status_2_codes[] = {
    {1, u"standardized_status_2_codes_1_EnumDescr"},
    {2, u"standardized_status_2_codes_2_EnumDescr"},
};

constexpr CPossibleEnumValue standardized_status_3_codes[] = {
    {1, u"standardized_status_3_codes_1_EnumDescr", u"standardized_status_3_codes_1_EnumHelp"},
    {4, u"standardized_status_3_codes_4_EnumDescr"},
    {8, u"standardized_status_3_codes_8_EnumDescr"},
};

constexpr CPossibleEnumValue burst_message_trigger_mode_codes[] = {
    {0, u"burst_message_trigger_mode_codes_0_EnumDescr", u"burst_message_trigger_mode_codes_0_EnumHelp"},
    {1, u"burst_message_trigger_mode_codes_1_EnumDescr", u"burst_message_trigger_mode_codes_1_EnumHelp"},
    {2, u"burst_message_trigger_mode_codes_2_EnumDescr", u"burst_message_trigger_mode_codes_2_EnumHelp"},
    {3, u"burst_message_trigger_mode_codes_3_EnumDescr", u"burst_message_trigger_mode_codes_3_EnumHelp"},
    {4, u"burst_message_trigger_mode_codes_4_EnumDescr", u"burst_message_trigger_mode_codes_4_EnumHelp"},
};

constexpr CPossibleEnumValue device_variable_code_codes[] = {
    {243, u"device_variable_code_codes_243_EnumDescr"},
    {244, u"device_variable_code_codes_244_EnumDescr"},
    {245, u"device_variable_code_codes_245_EnumDescr"},
    {246, u"device_variable_code_codes_246_EnumDescr"},
    {247, u"device_variable_code_codes_247_EnumDescr"},
    {248, u"device_variable_code_codes_248_EnumDescr"},
    {249, u"device_variable_code_codes_249_EnumDescr"},
};

constexpr CPossibleEnumValue event_nofication_control_codes[] = {
    {0, u"event_nofication_control_codes_0_EnumDescr"},
    {1, u"event_nofication_control_codes_1_EnumDescr"},
    {2, u"event_nofication_control_codes_2_EnumDescr"},
    {3, u"event_nofication_control_codes_3_EnumDescr"},
};

constexpr CPossibleEnumValue event_status_codes[] = {
    {1, u"event_status_codes_1_EnumDescr"},
    {2, u"event_status_codes_2_EnumDescr"},
    {4, u"event_status_codes_4_EnumDescr"},
};

constexpr CPossibleEnumValue trend_control_codes[] = {
    {0, u"trend_control_codes_0_EnumDescr"},
    {1, u"trend_control_codes_1_EnumDescr"},
    {2, u"trend_control_codes_2_EnumDescr", u"trend_control_codes_2_EnumHelp"},
    {3, u"trend_control_codes_3_EnumDescr", u"trend_control_codes_3_EnumHelp"},
};

constexpr CPossibleEnumValue time_set_codes[] = {
    {0, u"time_set_codes_0_EnumDescr"},
    {1, u"time_set_codes_1_EnumDescr"},
};

constexpr CPossibleEnumValue real_time_clock_flag_codes[] = {
    {1, u"real_time_clock_flag_codes_1_EnumDescr", u"real_time_clock_flag_codes_1_EnumHelp"},
    {2, u"real_time_clock_flag_codes_2_EnumDescr", u"real_time_clock_flag_codes_2_EnumHelp"},
};

constexpr CPossibleEnumValue power_source_codes[] = {
    {0, u"power_source_codes_0_EnumDescr", u"power_source_codes_0_EnumHelp"},
    {1, u"power_source_codes_1_EnumDescr", u"power_source_codes_1_EnumHelp"},
    {2, u"power_source_codes_2_EnumDescr", u"power_source_codes_2_EnumHelp"},
};

constexpr CPossibleEnumValue wireless_operation_mode_codes[] = {
    {0, u"wireless_operation_mode_codes_0_EnumDescr"},
    {1, u"wireless_operation_mode_codes_1_EnumDescr", u"wireless_operation_mode_codes_1_EnumHelp"},
    {2, u"wireless_operation_mode_codes_2_EnumDescr"},
    {3, u"wireless_operation_mode_codes_3_EnumDescr"},
    {4, u"wireless_operation_mode_codes_4_EnumDescr"},
    {5, u"wireless_operation_mode_codes_5_EnumDescr"},
    {6, u"wireless_operation_mode_codes_6_EnumDescr", u"wireless_operation_mode_codes_6_EnumHelp"},
};

constexpr CPossibleEnumValue join_process_status_codes[] = {
    {1, u"join_process_status_codes_1_EnumDescr", u"join_process_status_codes_1_EnumHelp"},
    {2, u"join_process_status_codes_2_EnumDescr"},
    {4, u"join_process_status_codes_4_EnumDescr"},
    {8, u"join_process_status_codes_8_EnumDescr"},
    {16, u"join_process_status_codes_16_EnumDescr", u"join_process_status_codes_16_EnumHelp"},
    {32, u"join_process_status_codes_32_EnumDescr", u"join_process_status_codes_32_EnumHelp"},
    {64, u"join_process_status_codes_64_EnumDescr", u"join_process_status_codes_64_EnumHelp"},
    {128, u"join_process_status_codes_128_EnumDescr", u"join_process_status_codes_128_EnumHelp"},
    {256, u"join_process_status_codes_256_EnumDescr", u"join_process_status_codes_256_EnumHelp"},
    {512, u"join_process_status_codes_512_EnumDescr", u"join_process_status_codes_512_EnumHelp"},
    {1024, u"join_process_status_codes_1024_EnumDescr", u"join_process_status_codes_1024_EnumHelp"},
};

constexpr CPossibleEnumValue si_control_codes[] = {
    {0, u"si_control_codes_0_EnumDescr", u"si_control_codes_0_EnumHelp"},
    {1, u"si_control_codes_1_EnumDescr", u"si_control_codes_1_EnumHelp"},
};

constexpr CPossibleEnumValue network_access_mode_codes[] = {
    {0, u"network_access_mode_codes_0_EnumDescr"},
    {1, u"network_access_mode_codes_1_EnumDescr"},
    {2, u"network_access_mode_codes_2_EnumDescr"},
    {3, u"network_access_mode_codes_3_EnumDescr"},
    {4, u"network_access_mode_codes_4_EnumDescr"},
};

constexpr CPossibleEnumValue device_profile_codes[] = {
    {1, u"device_profile_codes_1_EnumDescr"},
    {2, u"device_profile_codes_2_EnumDescr"},
    {3, u"device_profile_codes_3_EnumDescr"},
    {4, u"device_profile_codes_4_EnumDescr"},
    {129, u"device_profile_codes_129_EnumDescr"},
    {130, u"device_profile_codes_130_EnumDescr"},
    {131, u"device_profile_codes_131_EnumDescr"},
    {132, u"device_profile_codes_132_EnumDescr"},
    {140, u"device_profile_codes_140_EnumDescr"},
    {141, u"device_profile_codes_141_EnumDescr"},
    {142, u"device_profile_codes_142_EnumDescr"},
    {144, u"device_profile_codes_144_EnumDescr"},
};

constexpr CPossibleEnumValue join_mode_codes[] = {
    {0, u"join_mode_codes_0_EnumDescr"},
    {1, u"join_mode_codes_1_EnumDescr"},
    {2, u"join_mode_codes_2_EnumDescr"},
};

constexpr CPossibleEnumValue country_code_codes[] = {
    {21843, u"country_code_codes_21843_EnumDescr", u"country_code_codes_21843_EnumHelp"},
    {19024, u"country_code_codes_19024_EnumDescr", u"country_code_codes_19024_EnumHelp"},
    {17477, u"country_code_codes_17477_EnumDescr", u"country_code_codes_17477_EnumHelp"},
    {18002, u"country_code_codes_18002_EnumDescr", u"country_code_codes_18002_EnumHelp"},
    {17747, u"country_code_codes_17747_EnumDescr", u"country_code_codes_17747_EnumHelp"},
    {21077, u"country_code_codes_21077_EnumDescr", u"country_code_codes_21077_EnumHelp"},
    {17230, u"country_code_codes_17230_EnumDescr", u"country_code_codes_17230_EnumHelp"},
};

constexpr CPossibleEnumValue device_power_status_codes[] = {
    {0, u"device_power_status_codes_0_EnumDescr", u"device_power_status_codes_0_EnumHelp"},
    {1, u"device_power_status_codes_1_EnumDescr", u"device_power_status_codes_1_EnumHelp"},
    {2, u"device_power_status_codes_2_EnumDescr", u"device_power_status_codes_2_EnumHelp"},
    {3, u"device_power_status_codes_3_EnumDescr", u"device_power_status_codes_3_EnumHelp"},
    {4, u"device_power_status_codes_4_EnumDescr", u"device_power_status_codes_4_EnumHelp"},
};

constexpr CPossibleEnumValue master_mode_code[] = {
    {0, u"master_mode_code_0_EnumDescr", u"master_mode_code_0_EnumHelp"},
    {1, u"master_mode_code_1_EnumDescr", u"master_mode_code_1_EnumHelp"},
};

constexpr CPossibleEnumValue write_protect[] = {
    {0, u"no"},
    {1, u"yes"},
    {251, u"none"},
};

constexpr CPossibleEnumValue physical_signaling_code[] = {
    {0, u"bell_202_current"},
    {1, u"bell_202_voltage"},
    {2, u"rs_485"},
    {3, u"rs_232"},
    {4, u"physical_signaling_code_4_EnumDescr"},
    {6, u"special"},
};

constexpr CPossibleEnumValue operatingMode[] = {
    {0, u"reserved"},
};

constexpr CPossibleEnumValue device_flags[] = {
    {1, u"Multisens_Dev"},
    {2, u"EEPROM_Ctrl"},
    {4, u"protocol_bridge_device"},
    {8, u"device_flags_8_BitEnumDescr"},
    {64, u"psk_capable_device"},
    {128, u"psk_loop_current_disabled"},
};

constexpr CPossibleEnumValue extended_fld_device_status[] = {
    {1, u"maintenance_required"},
    {2, u"device_variable_alert"},
    {4, u"extended_fld_device_status_4_BitEnumDescr"},
};

constexpr CPossibleEnumValue device_profile[] = {
    {1, u"device_profile_1_EnumDescr"},
    {2, u"device_profile_2_EnumDescr"},
    {3, u"device_profile_3_EnumDescr"},
    {4, u"device_profile_4_EnumDescr"},
    {129, u"device_profile_129_EnumDescr"},
    {130, u"device_profile_130_EnumDescr"},
    {131, u"device_profile_131_EnumDescr"},
    {132, u"device_profile_132_EnumDescr"},
    {140, u"device_profile_140_EnumDescr"},
    {141, u"device_profile_141_EnumDescr"},
    {142, u"device_profile_142_EnumDescr"},
    {144, u"device_profile_144_EnumDescr"},
};

constexpr CPossibleEnumValue standardized_status_0[] = {
    {1, u"standardized_status_0_1_BitEnumDescr"},
    {2, u"standardized_status_0_2_BitEnumDescr"},
    {4, u"standardized_status_0_4_BitEnumDescr"},
    {8, u"standardized_status_0_8_BitEnumDescr"},
    {16, u"standardized_status_0_16_BitEnumDescr"},
    {32, u"standardized_status_0_32_BitEnumDescr"},
    {64, u"standardized_status_0_64_BitEnumDescr"},
};

constexpr CPossibleEnumValue standardized_status_2[] = {
    {1, u"standardized_status_2_1_BitEnumDescr"},
    {2, u"standardized_status_2_2_BitEnumDescr"},
};

constexpr CPossibleEnumValue standardized_status_3[] = {
    {1, u"standardized_status_3_1_BitEnumDescr"},
    {4, u"standardized_status_3_4_BitEnumDescr"},
    {8, u"standardized_status_3_8_BitEnumDescr"},
};

constexpr CPossibleEnumValue analog_channel_saturated1[] = {
    {1, u"analog_channel_saturated1_1_BitEnumDescr"},
    {2, u"analog_channel_saturated1_2_BitEnumDescr"},
    {4, u"analog_channel_saturated1_4_BitEnumDescr"},
    {8, u"analog_channel_saturated1_8_BitEnumDescr"},
};

constexpr CPossibleEnumValue analog_channel_fixed1[] = {
    {1, u"analog_channel_fixed1_1_BitEnumDescr"},
    {2, u"analog_channel_fixed1_2_BitEnumDescr"},
    {4, u"analog_channel_fixed1_4_BitEnumDescr"},
    {8, u"analog_channel_fixed1_8_BitEnumDescr"},
};

constexpr CPossibleEnumValue time_set[] = {
    {0, u"time_set_0_EnumDescr"},
    {1, u"time_set_1_EnumDescr"},
};

constexpr CPossibleEnumValue real_time_clock_flag[] = {
    {1, u"real_time_clock_flag_1_BitEnumDescr"},
    {2, u"real_time_clock_flag_2_BitEnumDescr"},
};

constexpr CPossibleEnumValue country_code[] = {
    {21843, u"country_code_21843_EnumDescr"},
    {19024, u"country_code_19024_EnumDescr"},
    {17477, u"country_code_17477_EnumDescr"},
    {18002, u"country_code_18002_EnumDescr"},
    {17747, u"country_code_17747_EnumDescr"},
    {21077, u"country_code_21077_EnumDescr"},
    {17230, u"country_code_17230_EnumDescr"},
};

constexpr CPossibleEnumValue si_control[] = {
    {0, u"si_control_0_EnumDescr"},
    {1, u"si_control_1_EnumDescr"},
};

constexpr CPossibleEnumValue burst_mode_select_0[] = {
    {0, u"off"},
    {1, u"burst_mode_select_0_1_EnumDescr", u"burst_mode_select_0_1_EnumHelp"},
    {2, u"burst_mode_select_0_2_EnumDescr", u"burst_mode_select_0_2_EnumHelp"},
    {3, u"burst_mode_select_0_3_EnumDescr", u"burst_mode_select_0_3_EnumHelp"},
};

constexpr CPossibleEnumValue burst_mode_select_1[] = {
    {0, u"off"},
    {1, u"burst_mode_select_1_1_EnumDescr", u"burst_mode_select_1_1_EnumHelp"},
    {2, u"burst_mode_select_1_2_EnumDescr", u"burst_mode_select_1_2_EnumHelp"},
    {3, u"burst_mode_select_1_3_EnumDescr", u"burst_mode_select_1_3_EnumHelp"},
};

constexpr CPossibleEnumValue burst_mode_select_2[] = {
    {0, u"off"},
    {1, u"burst_mode_select_2_1_EnumDescr", u"burst_mode_select_2_1_EnumHelp"},
    {2, u"burst_mode_select_2_2_EnumDescr", u"burst_mode_select_2_2_EnumHelp"},
    {3, u"burst_mode_select_2_3_EnumDescr", u"burst_mode_select_2_3_EnumHelp"},
};

constexpr CPossibleEnumValue burst_message_trigger_mode_0[] = {
    {0, u"burst_message_trigger_mode_0_0_EnumDescr"},
    {1, u"burst_message_trigger_mode_0_1_EnumDescr"},
    {2, u"burst_message_trigger_mode_0_2_EnumDescr"},
    {3, u"burst_message_trigger_mode_0_3_EnumDescr"},
    {4, u"burst_message_trigger_mode_0_4_EnumDescr"},
};

constexpr CPossibleEnumValue burst_message_trigger_mode_1[] = {
    {0, u"burst_message_trigger_mode_1_0_EnumDescr"},
    {1, u"burst_message_trigger_mode_1_1_EnumDescr"},
    {2, u"burst_message_trigger_mode_1_2_EnumDescr"},
    {3, u"burst_message_trigger_mode_1_3_EnumDescr"},
    {4, u"burst_message_trigger_mode_1_4_EnumDescr"},
};

constexpr CPossibleEnumValue burst_message_trigger_mode_2[] = {
    {0, u"burst_message_trigger_mode_2_0_EnumDescr"},
    {1, u"burst_message_trigger_mode_2_1_EnumDescr"},
    {2, u"burst_message_trigger_mode_2_2_EnumDescr"},
    {3, u"burst_message_trigger_mode_2_3_EnumDescr"},
    {4, u"burst_message_trigger_mode_2_4_EnumDescr"},
};

constexpr CPossibleEnumValue event_status[] = {
    {1, u"event_status_1_BitEnumDescr"},
    {2, u"event_status_2_BitEnumDescr"},
    {4, u"event_status_4_BitEnumDescr"},
};

constexpr CPossibleEnumValue event_notification_control_n[] = {
    {0, u"event_notification_control_n_0_EnumDescr"},
    {1, u"event_notification_control_n_1_EnumDescr"},
    {2, u"event_notification_control_n_2_EnumDescr"},
    {3, u"event_notification_control_n_3_EnumDescr"},
};

constexpr CPossibleEnumValue dev_operating_mode_mask[] = {
    {1, u"dev_operating_mode_mask_1_BitEnumDescr"},
};

constexpr CPossibleEnumValue lock_device_code[] = {
    {0, u"unlock"},
    {1, u"temporary_lock"},
    {2, u"permanent_lock"},
    {3, u"lock_device_code_3_EnumDescr"},
};

constexpr CPossibleEnumValue lock_device_status_code[] = {
    {1, u"device_is_locked"},
    {2, u"lock_is_permanent"},
    {4, u"locked_by_primary_master"},
    {8, u"lock_device_status_code_8_BitEnumDescr"},
    {16, u"lock_device_status_code_16_BitEnumDescr"},
};

constexpr CPossibleEnumValue power_source[] = {
    {0, u"power_source_0_EnumDescr"},
    {1, u"power_source_1_EnumDescr"},
    {2, u"power_source_2_EnumDescr"},
};

constexpr CPossibleEnumValue wireless_mode[] = {
    {0, u"wireless_mode_0_EnumDescr"},
    {1, u"wireless_mode_1_EnumDescr"},
    {2, u"wireless_mode_2_EnumDescr"},
    {3, u"wireless_mode_3_EnumDescr"},
    {4, u"wireless_mode_4_EnumDescr"},
    {5, u"wireless_mode_5_EnumDescr"},
    {6, u"wireless_mode_6_EnumDescr"},
};

constexpr CPossibleEnumValue join_status[] = {
    {1, u"join_status_1_BitEnumDescr"},
    {2, u"join_status_2_BitEnumDescr"},
    {4, u"join_status_4_BitEnumDescr"},
    {8, u"join_status_8_BitEnumDescr"},
    {16, u"join_status_16_BitEnumDescr"},
    {32, u"join_status_32_BitEnumDescr"},
    {64, u"join_status_64_BitEnumDescr"},
    {128, u"join_status_128_BitEnumDescr"},
    {256, u"join_status_256_BitEnumDescr"},
    {512, u"join_status_512_BitEnumDescr"},
    {1024, u"join_status_1024_BitEnumDescr"},
};

constexpr CPossibleEnumValue network_access_mode[] = {
    {0, u"network_access_mode_0_EnumDescr"},
    {1, u"network_access_mode_1_EnumDescr"},
    {2, u"network_access_mode_2_EnumDescr"},
    {3, u"network_access_mode_3_EnumDescr"},
    {4, u"network_access_mode_4_EnumDescr"},
};

constexpr CPossibleEnumValue join_mode[] = {
    {0, u"join_mode_0_EnumDescr"},
    {1, u"join_mode_1_EnumDescr"},
    {2, u"join_mode_2_EnumDescr"},
};

constexpr CPossibleEnumValue device_power_status[] = {
    {0, u"device_power_status_0_EnumDescr"},
    {1, u"device_power_status_1_EnumDescr"},
    {2, u"device_power_status_2_EnumDescr"},
    {3, u"device_power_status_3_EnumDescr"},
    {4, u"device_power_status_4_EnumDescr"},
};

constexpr CPossibleEnumValue master_mode[] = {
    {1, u"master_mode_1_EnumDescr"},
    {0, u"master_mode_0_EnumDescr"},
};

constexpr CPossibleEnumValue trend_control[] = {
    {0, u"trend_control_0_EnumDescr"},
    {1, u"trend_control_1_EnumDescr"},
    {2, u"trend_control_2_EnumDescr"},
    {3, u"trend_control_3_EnumDescr"},
};

constexpr CPossibleEnumValue manufacturer_id[] = {
    {24584, u"manufacturer_id_24584_EnumDescr"},
};

constexpr CPossibleEnumValue device_type[] = {
    {58158, u"device_type_58158_EnumDescr"},
    {58227, u"device_type_58227_EnumDescr"},
};

constexpr CPossibleEnumValue device_status_mask[] = {
    {1, u"PV_out_of_limits"},
    {2, u"Non_PV_out_of_limits"},
    {4, u"device_status_mask_4_BitEnumDescr"},
    {8, u"device_status_mask_8_BitEnumDescr"},
    {16, u"more_status_available"},
    {32, u"cold_start"},
    {64, u"configuration_changed"},
    {128, u"device_malfunction"},
};

constexpr CPossibleEnumValue extended_fld_device_status_mask[] = {
    {1, u"maintenance_required"},
    {2, u"device_variable_alert"},
    {4, u"extended_fld_device_status_mask_4_BitEnumDescr"},
};

constexpr CPossibleEnumValue standardized_status_0_mask[] = {
    {1, u"standardized_status_0_mask_1_BitEnumDescr"},
    {2, u"standardized_status_0_mask_2_BitEnumDescr"},
    {4, u"standardized_status_0_mask_4_BitEnumDescr"},
    {8, u"standardized_status_0_mask_8_BitEnumDescr"},
    {16, u"standardized_status_0_mask_16_BitEnumDescr"},
    {32, u"standardized_status_0_mask_32_BitEnumDescr"},
    {64, u"standardized_status_0_mask_64_BitEnumDescr"},
};

constexpr CPossibleEnumValue standardized_status_2_mask[] = {
    {1, u"standardized_status_2_mask_1_BitEnumDescr"},
    {2, u"standardized_status_2_mask_2_BitEnumDescr"},
};

constexpr CPossibleEnumValue standardized_status_3_mask[] = {
    {1, u"standardized_status_3_mask_1_BitEnumDescr"},
    {4, u"standardized_status_3_mask_4_BitEnumDescr"},
    {8, u"standardized_status_3_mask_8_BitEnumDescr"},
};

constexpr CPossibleEnumValue analog_channel_saturated1_mask[] = {
    {1, u"analog_channel_saturated1_mask_1_BitEnumDescr"},
    {2, u"analog_channel_saturated1_mask_2_BitEnumDescr"},
    {4, u"analog_channel_saturated1_mask_4_BitEnumDescr"},
    {8, u"analog_channel_saturated1_mask_8_BitEnumDescr"},
};

constexpr CPossibleEnumValue analog_channel_fixed1_mask[] = {
    {1, u"analog_channel_fixed1_mask_1_BitEnumDescr"},
    {2, u"analog_channel_fixed1_mask_2_BitEnumDescr"},
    {4, u"analog_channel_fixed1_mask_4_BitEnumDescr"},
    {8, u"analog_channel_fixed1_mask_8_BitEnumDescr"},
};

constexpr CPossibleEnumValue device_status_latched_value[] = {
    {1, u"PV_out_of_limits"},
    {2, u"Non_PV_out_of_limits"},
    {4, u"device_status_latched_value_4_BitEnumDescr"},
    {8, u"device_status_latched_value_8_BitEnumDescr"},
    {16, u"more_status_available"},
    {32, u"cold_start"},
    {64, u"configuration_changed"},
    {128, u"device_malfunction"},
};

constexpr CPossibleEnumValue extended_fld_device_status_latched_value[] = {
    {1, u"maintenance_required"},
    {2, u"device_variable_alert"},
    {4, u"extended_fld_device_status_latched_value_4_BitEnumDescr"},
};

constexpr CPossibleEnumValue standardized_status_0_latched_value[] = {
    {1, u"standardized_status_0_latched_value_1_BitEnumDescr"},
    {2, u"standardized_status_0_latched_value_2_BitEnumDescr"},
    {4, u"standardized_status_0_latched_value_4_BitEnumDescr"},
    {8, u"standardized_status_0_latched_value_8_BitEnumDescr"},
    {16, u"standardized_status_0_latched_value_16_BitEnumDescr"},
    {32, u"standardized_status_0_latched_value_32_BitEnumDescr"},
    {64, u"standardized_status_0_latched_value_64_BitEnumDescr"},
};

constexpr CPossibleEnumValue standardized_status_2_latched_value[] = {
    {1, u"standardized_status_2_latched_value_1_BitEnumDescr"},
    {2, u"standardized_status_2_latched_value_2_BitEnumDescr"},
};

constexpr CPossibleEnumValue standardized_status_3_latched_value[] = {
    {1, u"standardized_status_3_latched_value_1_BitEnumDescr"},
    {4, u"standardized_status_3_latched_value_4_BitEnumDescr"},
    {8, u"standardized_status_3_latched_value_8_BitEnumDescr"},
};

constexpr CPossibleEnumValue analog_channel_saturated1_latched_value[] = {
    {1, u"analog_channel_saturated1_latched_value_1_BitEnumDescr"},
    {2, u"analog_channel_saturated1_latched_value_2_BitEnumDescr"},
    {4, u"analog_channel_saturated1_latched_value_4_BitEnumDescr"},
    {8, u"analog_channel_saturated1_latched_value_8_BitEnumDescr"},
};

constexpr CPossibleEnumValue analog_channel_fixed1_latched_value[] = {
    {1, u"analog_channel_fixed1_latched_value_1_BitEnumDescr"},
    {2, u"analog_channel_fixed1_latched_value_2_BitEnumDescr"},
    {4, u"analog_channel_fixed1_latched_value_4_BitEnumDescr"},
    {8, u"analog_channel_fixed1_latched_value_8_BitEnumDescr"},
};

}  // namespace entries

}  // namespace dtm
