/*
 * Builds the audio interface part of a product catalogue by passing one text table to
 * `readProducts` when the module is first loaded, so importers get a finished value and call
 * nothing. The table has three levels, told apart by indentation. A heading gives the folder path,
 * the maker and, after the colon, a role. Product rows below it give id, name, size and
 * description between bars, and deeper lines give the ports as direction, label, format and
 * connector. A row therefore takes its maker and role from the heading above it, and moving it
 * under another heading changes both.
 */
import { readProducts } from "./productRows";

/**
 * One maker has several headings when its devices differ in role, as Shure does from transceiver
 * to antenna. Rows stacked without ports between them lead to one shared list: shure-qlxd4,
 * shure-slxd4 and shure-ulxd4 all stand above the same antenna, audio, Ethernet and power lines,
 * so a port added there concerns all three. Braces shorten a series: `Input {1-16}` covers the 16
 * mic inputs of the S16, while `AES3 In {1/2,3/4,5/6,7/8}` is four jacks carrying a channel pair
 * each, 4 x 2 = 8 channels. `RF {A Out 1,B Out 1,...}` spells out eight names, two antenna feeds
 * for four receivers.
 */
export const audioInterfaces = readProducts(`
Audio / I/O Expanders / Audinate: transceiver
  audinate-avio-aes3 | Dante AVIO AES3 2x2 | 5.1 x 1.3 x 1.1 | Dante adapter with stereo AES3 input and output
    in AES3 In: aes3 xlr-3-female
    out AES3 Out: aes3 xlr-3-male
    both Dante (PoE): dante rj45
  audinate-avio-usb | Dante AVIO USB 2x2 | 5.1 x 1.3 x 1.1 | Dante adapter with stereo USB audio
    both USB: usb usb-a
    both Dante (PoE): dante rj45

Audio / I/O Expanders / Audinate: transmitter
  audinate-avio-analog-input-1 | Dante AVIO Analog Input 1x0 | 5.1 x 1.3 x 1.1 | Dante adapter with one line input
    in Input: analog-audio xlr-3-female
    both Dante (PoE): dante rj45
  audinate-avio-analog-input-2 | Dante AVIO Analog Input 2x0 | 5.1 x 1.3 x 1.1 | Dante adapter with two line inputs
    in Input {1-2}: analog-audio xlr-3-female
    both Dante (PoE): dante rj45

Audio / I/O Expanders / Audinate: receiver
  audinate-avio-analog-output-1 | Dante AVIO Analog Output 0x1 | 5.1 x 1.3 x 1.1 | Dante adapter with one line output
    out Output: analog-audio xlr-3-male
    both Dante (PoE): dante rj45
  audinate-avio-analog-output-2 | Dante AVIO Analog Output 0x2 | 5.1 x 1.3 x 1.1 | Dante adapter with two line outputs
    out Output {1-2}: analog-audio xlr-3-male
    both Dante (PoE): dante rj45

Audio / I/O Expanders / Behringer: transceiver
  behringer-s16 | S16 | 2 RU, 19 x 8.8 | AES50 stage box with 16 mic inputs and 8 outputs
    in Input {1-16}: analog-audio xlr-3-female
    out Output {1-8}: analog-audio xlr-3-male
    out Phones: analog-audio quarter-inch
    out ADAT Out {1-2}: adat toslink
    both AES50 {A,B}: aes50 ethercon
    out Ultranet: ultranet rj45
    both USB: usb usb-b
    in AC Power In: power iec-c14

Audio / I/O Expanders / Biamp: transceiver
  biamp-tesira-ex-in | Tesira EX-IN | ½ RU, 8.6 x 5 | AVB expander with 4 mic/line inputs
    in Mic/Line In {1-4}: analog-audio phoenix
    both AVB (PoE): avb rj45
  biamp-tesira-ex-io | Tesira EX-IO | ½ RU, 8.6 x 5 | AVB expander with 2 mic/line inputs and 2 outputs
    in Mic/Line In {1-2}: analog-audio phoenix
    out Output {1-2}: analog-audio phoenix
    both AVB (PoE): avb rj45
  biamp-tesira-ex-out | Tesira EX-OUT | ½ RU, 8.6 x 5 | AVB expander with 4 outputs
    out Output {1-4}: analog-audio phoenix
    both AVB (PoE): avb rj45

Audio / I/O Expanders / Midas: transceiver
  midas-dl16 | DL16 | 2 RU, 19 x 8.8 | AES50 stage box with 16 mic inputs and 8 outputs
    in Input {1-16}: analog-audio xlr-3-female
    out Output {1-8}: analog-audio xlr-3-male
    out Phones: analog-audio quarter-inch
    out ADAT Out {1-2}: adat toslink
    both AES50 {A,B}: aes50 ethercon
    out Ultranet: ultranet rj45
    both USB: usb usb-b
    in AC Power In: power iec-c14

Audio / I/O Expanders / Q-SYS: transceiver
  qsys-io-8-flex | I/O-8 Flex | ½ RU, 8.6 x 10 | Network expander with 8 flex channels
    both Flex {1-8}: analog-audio phoenix
    both USB Host: usb usb-a
    in GPIO In {1-8}: gpio phoenix
    out GPIO Out {1-8}: gpio phoenix
    both LAN A (PoE+): ethernet rj45
    both LAN B: ethernet rj45
    in DC Power In: power phoenix
  qsys-qio-aes8x8 | QIO-AES8x8 | ½ RU, 8.6 x 5.1 | Network expander with 8 AES3 channels in and 8 out
    in AES3 In {1/2,3/4,5/6,7/8}: aes3 phoenix
    out AES3 Out {1/2,3/4,5/6,7/8}: aes3 phoenix
    both LAN (PoE): ethernet rj45
    both LAN Thru: ethernet rj45
    in 24V DC In: power phoenix
    out 24V DC Out: power phoenix
  qsys-qio-l4o | QIO-L4o | ½ RU, 8.6 x 5.1 | Network expander with 4 line outputs
    out Line Out {1-4}: analog-audio phoenix
    both LAN (PoE): ethernet rj45
    both LAN Thru: ethernet rj45
    in 24V DC In: power phoenix
    out 24V DC Out: power phoenix
  qsys-qio-ml2x2 | QIO-ML2x2 | ½ RU, 8.6 x 5.1 | Network expander with 2 mic/line inputs and 2 line outputs
    in Mic/Line In {1-2}: analog-audio phoenix
    out Line Out {1-2}: analog-audio phoenix
    both LAN (PoE): ethernet rj45
    both LAN Thru: ethernet rj45
    in 24V DC In: power phoenix
    out 24V DC Out: power phoenix
  qsys-qio-ml4i | QIO-ML4i | ½ RU, 8.6 x 5.1 | Network expander with 4 mic/line inputs
    in Mic/Line In {1-4}: analog-audio phoenix
    both LAN (PoE): ethernet rj45
    both LAN Thru: ethernet rj45
    in 24V DC In: power phoenix
    out 24V DC Out: power phoenix

Audio / I/O Expanders / Sennheiser: receiver
  sennheiser-em-100-g4 | EM 100 G4 | ½ RU, 8.35 x 7.95 | Single channel wireless receiver
    in Antenna {A,B} In: coax-rf bnc
    out AF Out Bal: analog-audio xlr-3-male
    out AF Out Unbal: analog-audio quarter-inch
    in DC Power In: power dc-barrel
  sennheiser-em-300-500-g4 | EM 300-500 G4 | ½ RU, 8.35 x 7.95 | Single channel wireless receiver with network port
    in Antenna {A,B} In: coax-rf bnc
    out AF Out Bal: analog-audio xlr-3-male
    out AF Out Unbal: analog-audio quarter-inch
    out Phones: analog-audio quarter-inch
    both Ethernet: ethernet rj45
    in DC Power In: power dc-barrel
  sennheiser-ew-dx-em-2 | EW-DX EM 2 | ½ RU, 8.35 x 7.44 | Two channel digital wireless receiver
    in Antenna {A,B} In: coax-rf bnc
    out AF Out {1-2}: analog-audio xlr-3-male
    out AF Out TRS {1-2}: analog-audio quarter-inch
    out Phones: analog-audio quarter-inch
    both Ethernet (PoE): ethernet rj45
    in DC Power In: power dc-barrel

Audio / I/O Expanders / Sennheiser: transmitter
  sennheiser-sr-iem-g4 | SR IEM G4 | ½ RU, 8.35 x 7.95 | Stereo transmitter for in-ear monitors
    in AF In {L,R}: analog-audio xlr-quarter-inch-combo
    out Loop Out {L,R}: analog-audio quarter-inch
    out Phones: analog-audio quarter-inch
    out RF Out: coax-rf bnc
    both Ethernet: ethernet rj45
    in DC Power In: power dc-barrel

Audio / I/O Expanders / Sennheiser: source
  sennheiser-tcc-2 | TeamConnect Ceiling 2 | 23.1 x 23.1 x 1.8 | Ceiling array microphone with moving beam
    out Analog Out: analog-audio phoenix
    both Dante 1 (PoE): dante rj45
    both Dante 2: dante rj45
    both Control (PoE): ethernet rj45

Audio / I/O Expanders / Shure: transceiver
  shure-ani22 | ANI22-BLOCK | ⅓ RU, 5.5 x 5.04 | Dante interface with 2 inputs and 2 outputs
    in Input {1-2}: analog-audio phoenix
    out Output {1-2}: analog-audio phoenix
    both Dante (PoE): dante rj45
  shure-aniusb | ANIUSB-MATRIX | ⅓ RU, 5.5 x 5.04 | Dante interface with USB and one analog input and output
    in Analog In: analog-audio phoenix
    out Analog Out: analog-audio phoenix
    both USB: usb usb-b
    both Dante (PoE): dante rj45
  shure-mxwapt4 | MXWAPT4 | 13.5 x 13.5 x 1.5 | Four channel access point for wireless microphones
  shure-mxwapt8 | MXWAPT8 | 13.5 x 13.5 x 1.5 | Eight channel access point for wireless microphones
    both Dante (PoE): dante rj45

Audio / I/O Expanders / Shure: source
  shure-mxa310     | MXA310     | 5.26 x 5.26 x 1.44   | Round tabletop array microphone
  shure-mxa710-2ft | MXA710-2FT | 23.7 x 1.7 x 1.1     | 2 ft linear array microphone for wall or ceiling
  shure-mxa710-4ft | MXA710-4FT | 47.3 x 1.7 x 1.1     | 4 ft linear array microphone for wall or ceiling
  shure-mxa910     | MXA910     | 23.77 x 23.77 x 2.15 | Ceiling array microphone with steerable lobes
  shure-mxa920-s   | MXA920-S   | 23.77 x 23.77 x 2.15 | Square ceiling array microphone with coverage areas
    both Dante (PoE): dante rj45

Audio / I/O Expanders / Shure: transmitter
  shure-ani4in | ANI4IN-BLOCK | ⅓ RU, 5.5 x 5.04 | Dante interface with 4 mic/line inputs
    in Input {1-4}: analog-audio phoenix
    both Dante (PoE): dante rj45
  shure-ani4in-xlr | ANI4IN-XLR | ⅓ RU, 5.5 x 5.04 | Dante interface with 4 mic/line inputs on XLR
    in Input {1-4}: analog-audio xlr-3-female
    both Dante (PoE): dante rj45

Audio / I/O Expanders / Shure: receiver
  shure-ani4out | ANI4OUT-BLOCK | ⅓ RU, 5.5 x 5.04 | Dante interface with 4 outputs
    out Output {1-4}: analog-audio phoenix
    both Dante (PoE): dante rj45
  shure-ani4out-xlr | ANI4OUT-XLR | ⅓ RU, 5.5 x 5.04 | Dante interface with 4 outputs on XLR
    out Output {1-4}: analog-audio xlr-3-male
    both Dante (PoE): dante rj45
  shure-qlxd4 | QLXD4 | ½ RU, 7.76 x 5.28 | Single channel digital wireless receiver
  shure-slxd4 | SLXD4 | ½ RU, 7.76 x 5.98 | Single channel digital wireless receiver
  shure-ulxd4 | ULXD4 | ½ RU, 7.76 x 6.77 | Single channel digital wireless receiver
    in Antenna {A,B} In: coax-rf bnc
    out XLR Out: analog-audio xlr-3-male
    out 1/4 in Out: analog-audio quarter-inch
    both Ethernet: ethernet rj45
    in DC Power In: power dc-barrel
  shure-ulxd4d | ULXD4D | 1 RU, 19 x 10.8 | Two channel digital wireless receiver with Dante
    in Antenna {A,B} In: coax-rf bnc
    out RF Cascade {A,B} Out: coax-rf bnc
    out XLR Out {1-2}: analog-audio xlr-3-male
    both Dante {Primary,Secondary}: dante rj45
    in AC Power In: power iec-c14
    out AC Power Thru: power
  shure-ulxd4q | ULXD4Q | 1 RU, 19 x 10.8 | Four channel digital wireless receiver with Dante
    in Antenna {A,B} In: coax-rf bnc
    out RF Cascade {A,B} Out: coax-rf bnc
    out XLR Out {1-4}: analog-audio xlr-3-male
    both Dante {Primary,Secondary}: dante rj45
    in AC Power In: power iec-c14
    out AC Power Thru: power

Audio / I/O Expanders / Shure: distribution
  shure-ua844-swb | UA844+SWB | 1 RU, 19 x 7.2 | Antenna and DC power distribution for four receivers
    in Antenna {A,B} In: coax-rf bnc
    out RF {A Out 1,B Out 1,A Out 2,B Out 2,A Out 3,B Out 3,A Out 4,B Out 4}: coax-rf bnc
    out RF Cascade {A,B} Out: coax-rf bnc
    in AC Power In: power iec-c14
    out DC Power Out {1-4}: power dc-barrel
  shure-ua845uwb | UA845UWB | 1 RU, 19 x 7.2 | Wideband antenna distribution for four receivers
    in Antenna {A,B} In: coax-rf bnc
    out RF {A Out 1,B Out 1,A Out 2,B Out 2,A Out 3,B Out 3,A Out 4,B Out 4}: coax-rf bnc
    out RF Cascade {A,B} Out: coax-rf bnc
    in AC Power In: power iec-c14

Audio / I/O Expanders / Shure: antenna
  shure-ua874 | UA874 | 14.13 x 1.42 x 12.44 | Active directional UHF antenna
    out RF Out: coax-rf bnc

Audio / I/O Expanders / Yamaha: transceiver
  yamaha-rio1608-d2 | Rio1608-D2 | 3 RU, 19 x 14.5 | Dante stage box with 16 inputs, 8 outputs and two power supplies
    in Input {1-16}: analog-audio xlr-3-female
    out Output {1-8}: analog-audio xlr-3-male
    both Dante {Primary,Secondary}: dante ethercon
    in AC Power In {1-2}: power iec-c14
  yamaha-rio3224-d2 | Rio3224-D2 | 5 RU, 19 x 14.5 | Dante stage box with 32 inputs, 16 outputs and AES3 outputs
    in Input {1-32}: analog-audio xlr-3-female
    out Output {1-16}: analog-audio xlr-3-male
    out AES/EBU Out {1-4}: aes3 xlr-3-male
    both Dante {Primary,Secondary}: dante ethercon
    in AC Power In {1-2}: power iec-c14
  yamaha-tio1608-d | Tio1608-D | 3 RU, 19 x 14.5 | Dante stage box with 16 inputs and 8 outputs
    in Input {1-16}: analog-audio xlr-quarter-inch-combo
    out Output {1-8}: analog-audio xlr-3-male
    both Dante {Primary,Secondary}: dante ethercon
    in AC Power In: power iec-c14
`);
