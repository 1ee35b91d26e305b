/*
 * Builds the signal processor part of the catalogue by giving `readProducts` one template string
 * at module load. Every heading here ends in the role `dsp`, so what sets the devices apart is
 * their size, description and port list. Each port list belongs to the product rows directly above
 * it, and a variant with even one port more needs its own full list. Nothing is computed from the
 * descriptions in this module, so a changed channel count has to be edited in both the sentence
 * and the port range.
 */
import { readProducts } from "./productRows";

/**
 * The TesiraFORTÉ rows show when a list can be shared: AVB CI and AVB AI have the same jacks and
 * use one list, while AVB VT repeats it all to add `VoIP`. Two brace groups in one label multiply,
 * so `ST In {1-2} {L,R}` on the MTX3 means 2 x 2 = 4 jacks. A size such as `½ RU, 8.6 x 11` gives
 * rack height and share of the rack width first, then only two lengths in inches, since the rack
 * units already fix the height. In each list power comes last, and the catalogue test rejects
 * jacks that are out of order.
 */
export const audioProcessors = readProducts(`
Audio / DSPs / Biamp: dsp
  biamp-tesiraforte-avb-ci  | TesiraFORTÉ AVB CI | 1 RU, 19 x 10.5 | Processor with echo cancelling, 12 inputs, 8 outputs and AVB
  dsp-biamp-tesiraforte-avb | TesiraFORTÉ AVB AI | 1 RU, 19 x 10.5 | Fixed I/O processor with 12 inputs, 8 outputs and AVB
    in Mic/Line In {1-12}: analog-audio phoenix
    out Output {1-8}: analog-audio phoenix
    both USB: usb usb-b
    both GPIO {1-4}: gpio phoenix
    both RS-232: rs232 dsub-9
    both AVB: avb rj45
    both Control: ethernet rj45
    in AC Power In: power iec-c14
  biamp-tesiraforte-avb-vt | TesiraFORTÉ AVB VT | 1 RU, 19 x 10.5 | Conference processor with VoIP and phone line, AVB
    in Mic/Line In {1-12}: analog-audio phoenix
    out Output {1-8}: analog-audio phoenix
    both USB: usb usb-b
    both GPIO {1-4}: gpio phoenix
    both RS-232: rs232 dsub-9
    both AVB: avb rj45
    both Control: ethernet rj45
    both VoIP: ethernet rj45
    in AC Power In: power iec-c14
  biamp-tesiraforte-dan-ai | TesiraFORTÉ DAN AI | 1 RU, 19 x 10.5 | Fixed I/O processor with 12 inputs, 8 outputs and Dante
  biamp-tesiraforte-dan-ci | TesiraFORTÉ DAN CI | 1 RU, 19 x 10.5 | Processor with echo cancelling, 12 inputs, 8 outputs and Dante
    in Mic/Line In {1-12}: analog-audio phoenix
    out Output {1-8}: analog-audio phoenix
    both USB: usb usb-b
    both GPIO {1-4}: gpio phoenix
    both RS-232: rs232 dsub-9
    both Dante: dante rj45
    both AVB: avb rj45
    both Control: ethernet rj45
    in AC Power In: power iec-c14
  biamp-tesiraforte-dan-vt | TesiraFORTÉ DAN VT | 1 RU, 19 x 10.5 | Conference processor with VoIP and phone line, Dante
    in Mic/Line In {1-12}: analog-audio phoenix
    out Output {1-8}: analog-audio phoenix
    both USB: usb usb-b
    both GPIO {1-4}: gpio phoenix
    both RS-232: rs232 dsub-9
    both Dante: dante rj45
    both AVB: avb rj45
    both Control: ethernet rj45
    both VoIP: ethernet rj45
    in AC Power In: power iec-c14

Audio / DSPs / Bose Professional: dsp
  bose-controlspace-ex-1280 | ControlSpace EX-1280 | 1 RU, 19 x 8.3 | Processor with 12 inputs, 8 outputs and Dante
    in Mic/Line In {1-12}: analog-audio phoenix
    out Output {1-8}: analog-audio phoenix
    in Control In {1-5}: gpio phoenix
    out Control Out {1-5}: gpio phoenix
    both RS-232: rs232 phoenix
    both Dante {Primary,Secondary}: dante rj45
    both Network: ethernet rj45
    in AC Power In: power iec-c14
  bose-controlspace-ex-1280c | ControlSpace EX-1280C | 1 RU, 19 x 8.3 | Conference processor with 12 inputs, 8 outputs, VoIP and Dante
    in Mic/Line In {1-12}: analog-audio phoenix
    out Output {1-8}: analog-audio phoenix
    both USB: usb usb-b
    in Control In {1-5}: gpio phoenix
    out Control Out {1-5}: gpio phoenix
    both RS-232: rs232 phoenix
    both Dante {Primary,Secondary}: dante rj45
    both Network: ethernet rj45
    both VoIP: ethernet rj45
    in AC Power In: power iec-c14

Audio / DSPs / BSS: dsp
  bss-blu-100 | Soundweb London BLU-100 | 1 RU, 19 x 12 | Processor with 12 inputs and 8 outputs
  bss-blu-101 | Soundweb London BLU-101 | 1 RU, 19 x 12 | Conference processor with 12 echo-cancelled inputs and 8 outputs
    in Input {1-12}: analog-audio phoenix
    out Output {1-8}: analog-audio phoenix
    in BLU link In: blu-link rj45
    out BLU link Out: blu-link rj45
    in Control In {1-12}: gpio phoenix
    out Logic Out {1-6}: gpio phoenix
    both RS-232: rs232 dsub-9
    both Ethernet: ethernet rj45
    in AC Power In: power iec-c14
  bss-blu-160 | Soundweb London BLU-160 | 1 RU, 19 x 12 | Processor frame with four card slots
    in BLU link In: blu-link rj45
    out BLU link Out: blu-link rj45
    in Control In {1-12}: gpio phoenix
    out Logic Out {1-6}: gpio phoenix
    both RS-232: rs232 dsub-9
    both Ethernet: ethernet rj45
    in AC Power In: power iec-c14
  bss-blu-800 | Soundweb London BLU-800 | 1 RU, 19 x 12 | Processor frame with four card slots and CobraNet
    in BLU link In: blu-link rj45
    out BLU link Out: blu-link rj45
    in Control In {1-12}: gpio phoenix
    out Logic Out {1-6}: gpio phoenix
    both RS-232: rs232 dsub-9
    both Ethernet: ethernet rj45
    both CobraNet {Primary,Secondary}: ethernet rj45
    in AC Power In: power iec-c14
  bss-blu-806da | Soundweb London BLU-806DA | 1 RU, 19 x 12 | Processor frame with four card slots and Dante
    in BLU link In: blu-link rj45
    out BLU link Out: blu-link rj45
    in Control In {1-12}: gpio phoenix
    out Logic Out {1-6}: gpio phoenix
    both RS-232: rs232 dsub-9
    both Dante {Primary,Secondary}: dante rj45
    both Ethernet: ethernet rj45
    in AC Power In: power iec-c14

Audio / DSPs / dbx: dsp
  dbx-driverack-pa2 | DriveRack PA2 | 1 RU, 19 x 5.75 | Loudspeaker processor with 2 inputs and 6 outputs
    in RTA Mic In: analog-audio xlr-3-female
    in Input {L,R}: analog-audio xlr-3-female
    out High Out {L,R}: analog-audio xlr-3-male
    out Mid Out {L,R}: analog-audio xlr-3-male
    out Low Out {L,R}: analog-audio xlr-3-male
    both USB: usb usb-b
    both Ethernet: ethernet rj45
    in AC Power In: power iec-c14

Audio / DSPs / Extron: dsp
  extron-dmp-128-plus | DMP 128 Plus | 1 RU, 19 x 9.5 | Processor with 12 inputs, 8 outputs and USB audio
    in Mic/Line In {1-12}: analog-audio phoenix
    out Line Out {1-8}: analog-audio phoenix
    both USB Audio: usb usb-b
    both Digital I/O {1-20}: gpio phoenix
    both RS-232: rs232 phoenix
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  extron-dmp-128-plus-at | DMP 128 Plus AT | 1 RU, 19 x 9.5 | Processor with 12 inputs, 8 outputs and Dante switch
    in Mic/Line In {1-12}: analog-audio phoenix
    out Line Out {1-8}: analog-audio phoenix
    both USB Audio: usb usb-b
    both Digital I/O {1-20}: gpio phoenix
    both RS-232: rs232 phoenix
    both Dante {1-4}: dante rj45
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Audio / DSPs / Q-SYS: dsp
  control-qsc-core-nano | Core Nano | ½ RU, 8.6 x 11 | Network-only processor with built-in control engine
    both USB Device: usb usb-b
    both USB Host {1-2}: usb usb-a
    both RS-232: rs232 phoenix
    both LAN {A,B}: ethernet rj45
    in AC Power In: power iec-c14
  dsp-qsc-core-110f | Core 110f | 1 RU, 19 x 11 | Processor with 8 inputs, 8 outputs and 8 flex channels
    in Mic/Line In {1-8}: analog-audio phoenix
    out Line Out {1-8}: analog-audio phoenix
    both Flex {1-8}: analog-audio phoenix
    both USB Device: usb usb-b
    both USB Host {1-4}: usb usb-a
    in GPIO In {1-16}: gpio phoenix
    out GPIO Out {1-16}: gpio phoenix
    both RS-232: rs232 dsub-9
    both LAN {A,B}: ethernet rj45
    both AUX {A,B}: ethernet rj45
    in AC Power In: power iec-c14
  qsys-core-8-flex | Core 8 Flex | ½ RU, 8.6 x 11 | Processor with 8 flex channels and built-in control engine
    both Flex {1-8}: analog-audio phoenix
    both USB Device: usb usb-b
    both USB Host {1-2}: usb usb-a
    in GPIO In {1-8}: gpio phoenix
    out GPIO Out {1-8}: gpio phoenix
    both RS-232: rs232 phoenix
    both LAN {A,B}: ethernet rj45
    in AC Power In: power iec-c14
  qsys-core-24f | Core 24f | 1 RU, 19 x 11 | Processor with 24 flex channels
    both Flex {1-24}: analog-audio phoenix
    both USB Device: usb usb-b
    both USB Host {1-2}: usb usb-a
    in GPIO In {1-16}: gpio phoenix
    out GPIO Out {1-16}: gpio phoenix
    both RS-232: rs232 phoenix
    both LAN {A,B}: ethernet rj45
    both AUX {A,B}: ethernet rj45
    in AC Power In: power iec-c14
  qsys-core-5200 | Core 5200 | 2 RU, 19 x 26.9 | Server-based processor without analog channels
    both LAN {A,B}: ethernet rj45
    both AUX {A,B}: ethernet rj45
    in AC Power In {1-2}: power iec-c14

Audio / DSPs / Shure: dsp
  shure-intellimix-p300 | IntelliMix P300 | ½ RU, 8.3 x 5.04 | Conference processor with Dante, USB and mobile input
    in Analog In {1-2}: analog-audio phoenix
    out Analog Out {1-2}: analog-audio phoenix
    both Mobile: analog-audio 3-5mm
    both USB: usb usb-b
    both Dante (PoE+): dante rj45

Audio / DSPs / Symetrix: dsp
  symetrix-jupiter-12 | Jupiter 12 | 1 RU, 19 x 7 | Processor with 12 mic/line inputs and 4 outputs
    in Mic/Line In {1-12}: analog-audio phoenix
    out Output {1-4}: analog-audio phoenix
    in Control In {1-4}: gpio phoenix
    out Logic Out {1-4}: gpio phoenix
    both Ethernet: ethernet rj45
    in AC Power In: power iec-c14
  symetrix-jupiter-4 | Jupiter 4 | 1 RU, 19 x 7 | Processor with 4 mic/line inputs and 4 outputs
    in Mic/Line In {1-4}: analog-audio phoenix
    out Output {1-4}: analog-audio phoenix
    in Control In {1-4}: gpio phoenix
    out Logic Out {1-4}: gpio phoenix
    both Ethernet: ethernet rj45
    in AC Power In: power iec-c14
  symetrix-jupiter-8 | Jupiter 8 | 1 RU, 19 x 7 | Processor with 8 mic/line inputs and 8 outputs
    in Mic/Line In {1-8}: analog-audio phoenix
    out Output {1-8}: analog-audio phoenix
    in Control In {1-4}: gpio phoenix
    out Logic Out {1-4}: gpio phoenix
    both Ethernet: ethernet rj45
    in AC Power In: power iec-c14
  symetrix-radius-12x8-ex | Radius 12x8 EX | 1 RU, 19 x 10.5 | Dante processor with 12 inputs, 8 outputs and a card slot
    in Mic/Line In {1-12}: analog-audio phoenix
    out Output {1-8}: analog-audio phoenix
    in Control In {1-4}: gpio phoenix
    out Logic Out {1-4}: gpio phoenix
    both RS-232: rs232 phoenix
    both Dante {Primary,Secondary}: dante rj45
    both Ethernet: ethernet rj45
    in AC Power In: power iec-c14

Audio / DSPs / Yamaha: dsp
  yamaha-mrx7-d | MRX7-D | 1 RU, 19 x 13.8 | Open architecture processor with 8 inputs, 8 outputs and Dante
  yamaha-mtx5-d | MTX5-D | 1 RU, 19 x 13.8 | Matrix processor with 8 inputs, 8 outputs and Dante
    in Input {1-8}: analog-audio phoenix
    out Output {1-8}: analog-audio phoenix
    in YDIF In: ydif rj45
    out YDIF Out: ydif rj45
    in GPI In {1-8}: gpio phoenix
    out GPI Out {1-8}: gpio phoenix
    both RS-232C: rs232 dsub-9
    both Dante {Primary,Secondary}: dante rj45
    both Network: ethernet rj45
    in AC Power In: power iec-c14
  yamaha-mtx3 | MTX3 | 1 RU, 19 x 13.8 | Matrix processor with 8 inputs, 2 stereo inputs and 8 outputs
    in Input {1-8}: analog-audio phoenix
    in ST In {1-2} {L,R}: analog-audio rca
    out Output {1-8}: analog-audio phoenix
    in YDIF In: ydif rj45
    out YDIF Out: ydif rj45
    in GPI In {1-8}: gpio phoenix
    out GPI Out {1-8}: gpio phoenix
    both RS-232C: rs232 dsub-9
    both Network: ethernet rj45
    in AC Power In: power iec-c14
`);
