/*
 * Holds the built-in amplifier catalogue as one block of text and has readProducts turn it into
 * product data once, when the module is first loaded. The text has three levels, told apart by
 * indentation: a heading with the category path and the kind of product, product rows beneath it,
 * and port rows deeper still. A run of product rows is followed by one list of ports that
 * describes the whole run, so models with the same connections are listed together. A model with
 * different connections needs a run and a port list of its own.
 */
import { readProducts } from "./productRows";

/**
 * Product rows hold id, name, size and description, parted by a bar with spaces around it; a bar
 * without spaces, as in "2|300", belongs to the name. Ids are lower case with hyphens, so "2|300"
 * becomes 2-300 there. Port rows give direction, label, signal and, where stated, a connector.
 * Braces stand for several ports: {1-4} covers 1, 2, 3 and 4, {A-D} four letters,
 * {Primary,Secondary} two names. Suffixes such as (XLR) and (RCA) keep labels distinct where the
 * same inputs come on two connectors. Keep the indentation when adding rows, since it carries the
 * grouping.
 */
export const amplifiers = readProducts(`
Audio / Amplifiers / Bose Professional: amplifier
  bose-powermatch-pm8500n | PowerMatch PM8500N | 2 RU, 19 x 20.7 | 8 x 500 W configurable amplifier, network control
  bose-powermatch-pm8250n | PowerMatch PM8250N | 2 RU, 19 x 20.7 | 8 x 250 W configurable amplifier, network control
    in Analog In {A-H}: analog-audio phoenix
    both USB: usb
    out Fault Out: relay phoenix
    both Ethernet: ethernet rj45
    out SPK Out {1-8}: speaker phoenix
    in AC Power In: power
  bose-powermatch-pm4500n | PowerMatch PM4500N | 2 RU, 19 x 20.7 | 4 x 500 W configurable amplifier, network control
  bose-powermatch-pm4250n | PowerMatch PM4250N | 2 RU, 19 x 20.7 | 4 x 250 W configurable amplifier, network control
    in Analog In {A-D}: analog-audio phoenix
    both USB: usb
    out Fault Out: relay phoenix
    both Ethernet: ethernet rj45
    out SPK Out {1-4}: speaker phoenix
    in AC Power In: power

Audio / Amplifiers / Crown: amplifier
  crown-dci-2-300  | DCi 2|300  | 2 RU, 19 x 14.25 | 2 x 300 W install amplifier
  crown-dci-2-600  | DCi 2|600  | 2 RU, 19 x 14.25 | 2 x 600 W install amplifier
  crown-dci-2-1250 | DCi 2|1250 | 2 RU, 19 x 14.25 | 2 x 1250 W install amplifier
    in Input {1-2}: analog-audio phoenix
    both AUX: gpio phoenix
    out SPK Out {1-2}: speaker phoenix
    in AC Power In: power iec
  crown-dci-4-300  | DCi 4|300  | 2 RU, 19 x 14.25 | 4 x 300 W install amplifier
  crown-dci-4-600  | DCi 4|600  | 2 RU, 19 x 14.25 | 4 x 600 W install amplifier
  crown-dci-4-1250 | DCi 4|1250 | 2 RU, 19 x 14.25 | 4 x 1250 W install amplifier
    in Input {1-4}: analog-audio phoenix
    both AUX: gpio phoenix
    out SPK Out {1-4}: speaker phoenix
    in AC Power In: power iec
  crown-dci-8-300 | DCi 8|300 | 2 RU, 19 x 14.25 | 8 x 300 W install amplifier
  crown-dci-8-600 | DCi 8|600 | 2 RU, 19 x 14.25 | 8 x 600 W install amplifier
    in Input {1-8}: analog-audio phoenix
    both AUX: gpio phoenix
    out SPK Out {1-8}: speaker phoenix
    in AC Power In: power iec
  crown-cdi-1000 | CDi 1000 | 2 RU, 19 x 12.25 | 2-channel install amplifier with DSP, 70/140 V or low impedance
  crown-cdi-2000 | CDi 2000 | 2 RU, 19 x 12.25 | 2-channel install amplifier with DSP, 70/140 V or low impedance
  crown-cdi-4000 | CDi 4000 | 2 RU, 19 x 12.25 | 2-channel install amplifier with DSP, 70/140 V or low impedance
    in Input {1-2}: analog-audio phoenix
    both USB: usb usb-b
    out SPK Out {1-2}: speaker barrier-strip
    in AC Power In: power iec
  crown-xti-1002 | XTi 1002 | 2 RU, 19 x 12.25 | 2-channel power amplifier with DSP
  crown-xti-2002 | XTi 2002 | 2 RU, 19 x 12.25 | 2-channel power amplifier with DSP
  crown-xti-4002 | XTi 4002 | 2 RU, 19 x 12.25 | 2-channel power amplifier with DSP
    in Input {1-2}: analog-audio xlr-3-female
    out Thru {1-2}: analog-audio xlr-3-male
    both USB: usb usb-b
    out SPK Out {1-2}: speaker nl4
    out SPK Out {1-2} (Post): speaker binding-post
    in AC Power In: power iec
  crown-xli-800  | XLi 800  | 2 RU, 19 x 12.2 | 2-channel power amplifier
  crown-xli-1500 | XLi 1500 | 2 RU, 19 x 12.2 | 2-channel power amplifier
    in Input {1-2} (XLR): analog-audio xlr-3-female
    in Input {1-2} (RCA): analog-audio rca
    out SPK Out {1-2}: speaker nl4
    out SPK Out {1-2} (Post): speaker binding-post
    in AC Power In: power iec
  crown-xls-1002 | XLS 1002 | 2 RU, 19 x 7.7 | Power amplifier, 2 x 350 W at 4 ohm
  crown-xls-1502 | XLS 1502 | 2 RU, 19 x 7.7 | Power amplifier, 2 x 525 W at 4 ohm
  crown-xls-2002 | XLS 2002 | 2 RU, 19 x 7.7 | Power amplifier, 2 x 650 W at 4 ohm
  crown-xls-2502 | XLS 2502 | 2 RU, 19 x 7.7 | Power amplifier, 2 x 775 W at 4 ohm
    in Input {1-2} (XLR): analog-audio xlr-3-female
    in Input {1-2} (TRS): analog-audio quarter-inch
    in Input {1-2} (RCA): analog-audio rca
    out SPK Out {1-2}: speaker nl4
    out SPK Out {1-2} (Post): speaker binding-post
    in AC Power In: power iec
  crown-cdi-drivecore-2-300  | CDi DriveCore 2|300  | 2 RU, 19 x 12.3 | 2 x 300 W install amplifier with DSP
  crown-cdi-drivecore-2-600  | CDi DriveCore 2|600  | 2 RU, 19 x 12.3 | 2 x 600 W install amplifier with DSP
  crown-cdi-drivecore-2-1200 | CDi DriveCore 2|1200 | 2 RU, 19 x 12.3 | 2 x 1200 W install amplifier with DSP
    in Input {1-2}: analog-audio phoenix
    both GPIO/AUX: gpio phoenix
    both Ethernet: ethernet rj45
    out SPK Out {1-2}: speaker phoenix
    in AC Power In: power iec
  crown-cdi-drivecore-4-300  | CDi DriveCore 4|300  | 2 RU, 19 x 12.3 | 4 x 300 W install amplifier with DSP
  crown-cdi-drivecore-4-600  | CDi DriveCore 4|600  | 2 RU, 19 x 12.3 | 4 x 600 W install amplifier with DSP
  crown-cdi-drivecore-4-1200 | CDi DriveCore 4|1200 | 2 RU, 19 x 12.3 | 4 x 1200 W install amplifier with DSP
    in Input {1-4}: analog-audio phoenix
    both GPIO/AUX: gpio phoenix
    both Ethernet: ethernet rj45
    out SPK Out {1-4}: speaker phoenix
    in AC Power In: power iec

Audio / Amplifiers / Danley: amplifier
  danley-axs1k3 | AXS1K3 | 2 RU, 19 x 12 | Power amplifier for installed loudspeakers
    in Input {1-3}: analog-audio
    out SPK Out {1-3}: speaker
    in AC Power In: power
  danley-dna-10k4-pro | DNA 10K4 Pro | 2 RU, 19 x 14.1 | 4-channel DSP amplifier, 10 kW in all, Dante
  danley-dna-20k4-pro | DNA 20K4 Pro | 2 RU, 19 x 14.1 | 4-channel DSP amplifier, 20 kW in all, Dante
    in Input {1-4}: analog-audio xlr-3-female
    out Link {1-4}: analog-audio xlr-3-male
    both Dante {Primary,Secondary}: dante rj45
    out SPK Out {1-4}: speaker nl4
    in AC Power In: power powercon-32

Audio / Amplifiers / Extron: amplifier
  extron-xpa-1002 | XPA 1002 | ½ RU, 8.75 x 9.4 | 2 x 100 W amplifier, half rack width
    in Input {1-2}: analog-audio phoenix
    both Remote: gpio phoenix
    out SPK Out {1-2}: speaker phoenix
    in AC Power In: power iec-c14

Audio / Amplifiers / LEA: amplifier
  lea-connect-352      | Connect 352      | 1 RU, 19 x 14.25 | 2 x 350 W network amplifier
  lea-connect-352-adsp | Connect 352 ADSP | 1 RU, 19 x 14.25 | 2 x 350 W network amplifier, advanced DSP
  lea-connect-702      | Connect 702      | 1 RU, 19 x 14.25 | 2 x 700 W network amplifier
  lea-connect-702-adsp | Connect 702 ADSP | 1 RU, 19 x 14.25 | 2 x 700 W network amplifier, advanced DSP
  lea-connect-62       | Connect 62       | ½ RU, 8.5 x 10   | 2 x 60 W network amplifier
  lea-connect-122      | Connect 122      | ½ RU, 8.5 x 10   | 2 x 120 W network amplifier
    in Analog In {1-2}: analog-audio phoenix
    both LAN: ethernet rj45
    out SPK Out {1-2}: speaker phoenix
    in AC Power In: power iec
  lea-connect-352d      | Connect 352D      | 1 RU, 19 x 14.25 | 2 x 350 W network amplifier, Dante
  lea-connect-352d-adsp | Connect 352D ADSP | 1 RU, 19 x 14.25 | 2 x 350 W network amplifier, advanced DSP, Dante
  lea-connect-702d      | Connect 702D      | 1 RU, 19 x 14.25 | 2 x 700 W network amplifier, Dante
  lea-connect-702d-adsp | Connect 702D ADSP | 1 RU, 19 x 14.25 | 2 x 700 W network amplifier, advanced DSP, Dante
  lea-connect-62d       | Connect 62D       | ½ RU, 8.5 x 10   | 2 x 60 W network amplifier, Dante
  lea-connect-122d      | Connect 122D      | ½ RU, 8.5 x 10   | 2 x 120 W network amplifier, Dante
    in Analog In {1-2}: analog-audio phoenix
    both Dante {Primary,Secondary}: dante rj45
    both LAN: ethernet rj45
    out SPK Out {1-2}: speaker phoenix
    in AC Power In: power iec
  lea-connect-354      | Connect 354      | 1 RU, 19 x 14.25 | 4 x 350 W network amplifier
  lea-connect-354-adsp | Connect 354 ADSP | 1 RU, 19 x 14.25 | 4 x 350 W network amplifier, advanced DSP
  lea-connect-704      | Connect 704      | 1 RU, 19 x 14.25 | 4 x 700 W network amplifier
  lea-connect-704-adsp | Connect 704 ADSP | 1 RU, 19 x 14.25 | 4 x 700 W network amplifier, advanced DSP
  lea-connect-84       | Connect 84       | 1 RU, 19 x 14.25 | 4 x 80 W network amplifier
  lea-connect-164      | Connect 164      | 1 RU, 19 x 14.25 | 4 x 160 W network amplifier
  lea-connect-1504     | Connect 1504     | 2 RU, 19 x 15    | 4 x 1500 W network amplifier
  lea-connect-34       | Connect 34       | ½ RU, 8.5 x 10   | 4 x 30 W network amplifier
  lea-connect-64       | Connect 64       | ½ RU, 8.5 x 10   | 4 x 60 W network amplifier
  lea-connect-124      | Connect 124      | ½ RU, 8.5 x 10   | 4 x 120 W network amplifier
    in Analog In {1-4}: analog-audio phoenix
    both LAN: ethernet rj45
    out SPK Out {1-4}: speaker phoenix
    in AC Power In: power iec
  lea-connect-354d      | Connect 354D      | 1 RU, 19 x 14.25 | 4 x 350 W network amplifier, Dante
  lea-connect-354d-adsp | Connect 354D ADSP | 1 RU, 19 x 14.25 | 4 x 350 W network amplifier, advanced DSP, Dante
  lea-connect-704d      | Connect 704D      | 1 RU, 19 x 14.25 | 4 x 700 W network amplifier, Dante
  lea-connect-704d-adsp | Connect 704D ADSP | 1 RU, 19 x 14.25 | 4 x 700 W network amplifier, advanced DSP, Dante
  lea-connect-84d       | Connect 84D       | 1 RU, 19 x 14.25 | 4 x 80 W network amplifier, Dante
  lea-connect-164d      | Connect 164D      | 1 RU, 19 x 14.25 | 4 x 160 W network amplifier, Dante
  lea-connect-1504d     | Connect 1504D     | 2 RU, 19 x 15    | 4 x 1500 W network amplifier, Dante
  lea-connect-34d       | Connect 34D       | ½ RU, 8.5 x 10   | 4 x 30 W network amplifier, Dante
  lea-connect-64d       | Connect 64D       | ½ RU, 8.5 x 10   | 4 x 60 W network amplifier, Dante
  lea-connect-124d      | Connect 124D      | ½ RU, 8.5 x 10   | 4 x 120 W network amplifier, Dante
    in Analog In {1-4}: analog-audio phoenix
    both Dante {Primary,Secondary}: dante rj45
    both LAN: ethernet rj45
    out SPK Out {1-4}: speaker phoenix
    in AC Power In: power iec
  lea-connect-88  | Connect 88  | 1 RU, 19 x 14.25 | 8 x 80 W network amplifier
  lea-connect-168 | Connect 168 | 1 RU, 19 x 14.25 | 8 x 160 W network amplifier
    in Analog In {1-8}: analog-audio phoenix
    both LAN: ethernet rj45
    out SPK Out {1-8}: speaker phoenix
    in AC Power In: power iec
  lea-connect-88d  | Connect 88D  | 1 RU, 19 x 14.25 | 8 x 80 W network amplifier, Dante
  lea-connect-168d | Connect 168D | 1 RU, 19 x 14.25 | 8 x 160 W network amplifier, Dante
    in Analog In {1-8}: analog-audio phoenix
    both Dante {Primary,Secondary}: dante rj45
    both LAN: ethernet rj45
    out SPK Out {1-8}: speaker phoenix
    in AC Power In: power iec

Audio / Amplifiers / Powersoft: amplifier
  powersoft-duecanali-804-dsp  | Duecanali 804 DSP  | 1 RU, 19 x 14.1 | 2-channel install amplifier with DSP
  powersoft-duecanali-1604-dsp | Duecanali 1604 DSP | 1 RU, 19 x 14.1 | 2-channel install amplifier with DSP
  powersoft-duecanali-4804-dsp | Duecanali 4804 DSP | 1 RU, 19 x 14.1 | 2-channel install amplifier with DSP
  powersoft-duecanali-6404-dsp | Duecanali 6404 DSP | 1 RU, 19 x 14.1 | 2-channel install amplifier with DSP
    in Line In {1-2}: analog-audio phoenix
    both GPIO: gpio phoenix
    both Ethernet: ethernet rj45
    out SPK Out {1-2}: speaker phoenix
    in AC Power In: power iec
  powersoft-duecanali-804-dspd  | Duecanali 804 DSP+D  | 1 RU, 19 x 14.1 | 2-channel install amplifier with DSP and Dante
  powersoft-duecanali-1604-dspd | Duecanali 1604 DSP+D | 1 RU, 19 x 14.1 | 2-channel install amplifier with DSP and Dante
  powersoft-duecanali-4804-dspd | Duecanali 4804 DSP+D | 1 RU, 19 x 14.1 | 2-channel install amplifier with DSP and Dante
  powersoft-duecanali-6404-dspd | Duecanali 6404 DSP+D | 1 RU, 19 x 14.1 | 2-channel install amplifier with DSP and Dante
    in Line In {1-2}: analog-audio phoenix
    both GPIO: gpio phoenix
    both Dante: dante rj45
    both Ethernet: ethernet rj45
    out SPK Out {1-2}: speaker phoenix
    in AC Power In: power iec
  powersoft-quattrocanali-1204-dsp | Quattrocanali 1204 DSP | 1 RU, 19 x 14.1 | 4-channel install amplifier with DSP
  powersoft-quattrocanali-2404-dsp | Quattrocanali 2404 DSP | 1 RU, 19 x 14.1 | 4-channel install amplifier with DSP
  powersoft-quattrocanali-4804-dsp | Quattrocanali 4804 DSP | 1 RU, 19 x 14.1 | 4-channel install amplifier with DSP
  powersoft-quattrocanali-8804-dsp | Quattrocanali 8804 DSP | 1 RU, 19 x 14.1 | 4-channel install amplifier with DSP
    in Line In {1-4}: analog-audio phoenix
    both GPIO: gpio phoenix
    both Ethernet: ethernet rj45
    out SPK Out {1-4}: speaker phoenix
    in AC Power In: power iec
  powersoft-quattrocanali-1204-dspd | Quattrocanali 1204 DSP+D | 1 RU, 19 x 14.1 | 4-channel install amplifier with DSP and Dante
  powersoft-quattrocanali-2404-dspd | Quattrocanali 2404 DSP+D | 1 RU, 19 x 14.1 | 4-channel install amplifier with DSP and Dante
  powersoft-quattrocanali-4804-dspd | Quattrocanali 4804 DSP+D | 1 RU, 19 x 14.1 | 4-channel install amplifier with DSP and Dante
  powersoft-quattrocanali-8804-dspd | Quattrocanali 8804 DSP+D | 1 RU, 19 x 14.1 | 4-channel install amplifier with DSP and Dante
    in Line In {1-4}: analog-audio phoenix
    both GPIO: gpio phoenix
    both Dante: dante rj45
    both Ethernet: ethernet rj45
    out SPK Out {1-4}: speaker phoenix
    in AC Power In: power iec
  powersoft-ottocanali-4k4  | Ottocanali 4K4  | 2 RU, 19 x 14.1 | 8-channel install amplifier
  powersoft-ottocanali-8k4  | Ottocanali 8K4  | 2 RU, 19 x 14.1 | 8-channel install amplifier
  powersoft-ottocanali-12k4 | Ottocanali 12K4 | 2 RU, 19 x 14.1 | 8-channel install amplifier
    in Line In {1-8}: analog-audio phoenix
    both GPIO: gpio phoenix
    out SPK Out {1-8}: speaker phoenix
    in AC Power In: power
  powersoft-ottocanali-4k4-dspd  | Ottocanali 4K4 DSP+D  | 2 RU, 19 x 14.1 | 8-channel install amplifier with DSP and Dante
  powersoft-ottocanali-8k4-dspd  | Ottocanali 8K4 DSP+D  | 2 RU, 19 x 14.1 | 8-channel install amplifier with DSP and Dante
  powersoft-ottocanali-12k4-dspd | Ottocanali 12K4 DSP+D | 2 RU, 19 x 14.1 | 8-channel install amplifier with DSP and Dante
    in Line In {1-8}: analog-audio phoenix
    both GPIO: gpio phoenix
    both Dante: dante rj45
    both Ethernet: ethernet rj45
    out SPK Out {1-8}: speaker phoenix
    in AC Power In: power
  powersoft-mezzo-322-a | Mezzo 322 A | ½ RU, 8.5 x 10.6 | 2-channel compact install amplifier, AES67
  powersoft-mezzo-602-a | Mezzo 602 A | ½ RU, 8.5 x 10.6 | 2-channel compact install amplifier, AES67
    in Line In {1-4}: analog-audio phoenix
    in RCA In {1-2}: analog-audio rca
    both Network: aes67 rj45
    out SPK Out {1-2}: speaker phoenix
    in AC Power In: power iec-c14
  powersoft-mezzo-322-ad | Mezzo 322 A+D | ½ RU, 8.5 x 10.6 | 2-channel compact install amplifier, Dante and AES67
  powersoft-mezzo-602-ad | Mezzo 602 A+D | ½ RU, 8.5 x 10.6 | 2-channel compact install amplifier, Dante and AES67
    in Line In {1-4}: analog-audio phoenix
    in RCA In {1-2}: analog-audio rca
    both Network: dante rj45
    out SPK Out {1-2}: speaker phoenix
    in AC Power In: power iec-c14
  powersoft-mezzo-324-a | Mezzo 324 A | ½ RU, 8.5 x 10.6 | 4-channel compact install amplifier, AES67
  powersoft-mezzo-604-a | Mezzo 604 A | ½ RU, 8.5 x 10.6 | 4-channel compact install amplifier, AES67
    in Line In {1-4}: analog-audio phoenix
    in RCA In {1-2}: analog-audio rca
    both Network: aes67 rj45
    out SPK Out {1-4}: speaker phoenix
    in AC Power In: power iec-c14
  powersoft-mezzo-324-ad | Mezzo 324 A+D | ½ RU, 8.5 x 10.6 | 4-channel compact install amplifier, Dante and AES67
  powersoft-mezzo-604-ad | Mezzo 604 A+D | ½ RU, 8.5 x 10.6 | 4-channel compact install amplifier, Dante and AES67
    in Line In {1-4}: analog-audio phoenix
    in RCA In {1-2}: analog-audio rca
    both Network: dante rj45
    out SPK Out {1-4}: speaker phoenix
    in AC Power In: power iec-c14

Audio / Amplifiers / Q-SYS: amplifier
  qsys-cx-q-2k4 | CX-Q 2K4 | 2 RU, 19 x 16 | 4-channel network amplifier with mic/line inputs, 2 kW in all
  qsys-cx-q-4k4 | CX-Q 4K4 | 2 RU, 19 x 16 | 4-channel network amplifier with mic/line inputs, 4 kW in all
    in Mic/Line In {1-4}: analog-audio phoenix
    both GPIO {1-8}: gpio phoenix
    both Relay: relay phoenix
    both LAN {A,B}: ethernet rj45
    out SPK Out {A-D}: speaker phoenix
    in AC Power In: power
  qsys-cx-q-4k8 | CX-Q 4K8 | 2 RU, 19 x 16 | 8-channel network amplifier with mic/line inputs, 4 kW in all
  qsys-cx-q-8k8 | CX-Q 8K8 | 2 RU, 19 x 16 | 8-channel network amplifier with mic/line inputs, 8 kW in all
    in Mic/Line In {1-8}: analog-audio phoenix
    both GPIO {1-8}: gpio phoenix
    both Relay: relay phoenix
    both LAN {A,B}: ethernet rj45
    out SPK Out {A-H}: speaker phoenix
    in AC Power In: power

Audio / Amplifiers / QSC: amplifier
  qsc-rmx-850a  | RMX 850a  | 2 RU, 19 x 15.9 | 2-channel power amplifier
  qsc-rmx-1450a | RMX 1450a | 2 RU, 19 x 15.9 | 2-channel power amplifier
  qsc-rmx-2450a | RMX 2450a | 2 RU, 19 x 15.9 | 2-channel power amplifier
    in Input {1-2} (XLR): analog-audio xlr-3-female
    in Input {1-2} (TRS): analog-audio quarter-inch
    in Input {1-2} (Terminal): analog-audio barrier-strip
    out SPK Out {1-2}: speaker nl4
    out SPK Out {1-2} (Post): speaker binding-post
    in AC Power In: power
  qsc-cxd4-2 | CXD4.2 | 2 RU, 19 x 12 | 4-channel install amplifier with DSP
  qsc-cxd4-3 | CXD4.3 | 2 RU, 19 x 12 | 4-channel install amplifier with DSP
  qsc-cxd4-5 | CXD4.5 | 2 RU, 19 x 16 | 4-channel install amplifier with DSP
    in Input {1-4}: analog-audio phoenix
    both USB: usb usb-b
    out SPK Out {1-4}: speaker phoenix
    in AC Power In: power

Audio / Amplifiers / Sonos: amplifier
  sonos-amp | Amp | 8.54 x 8.54 x 2.52 | Stereo network amplifier with HDMI ARC
    in Line In {L,R}: analog-audio rca
    out Sub Out: analog-audio rca
    in HDMI ARC: hdmi hdmi
    both Ethernet {1-2}: ethernet rj45
    out SPK Out {L,R}: speaker binding-post
    in AC Power In: power iec-c8

Audio / Amplifiers / Yamaha: amplifier
  yamaha-px3 | PX3 | 2 RU, 19 x 15.28 | 2-channel power amplifier with DSP
  yamaha-px5 | PX5 | 2 RU, 19 x 15.28 | 2-channel power amplifier with DSP
    in In {1-2} (XLR): analog-audio xlr-3-female
    in In {1-2} (TRS): analog-audio quarter-inch
    both USB: usb usb-a
    out SPK Out {1-2}: speaker nl4
    out SPK Out {1-2} (Post): speaker binding-post
    out SPK Out {1-2} (1/4): speaker quarter-inch
    in AC Power In: power iec
  yamaha-px8  | PX8  | 2 RU, 19 x 15.28 | 2-channel power amplifier with DSP
  yamaha-px10 | PX10 | 2 RU, 19 x 15.28 | 2-channel power amplifier with DSP
    in In {1-2} (XLR): analog-audio xlr-3-female
    in In {1-2} (TRS): analog-audio quarter-inch
    both USB: usb usb-a
    out SPK Out {1-2}: speaker nl4
    out SPK Out {1-2} (Post): speaker binding-post
    in AC Power In: power iec
  yamaha-xmv4140-d | XMV4140-D | 2 RU, 19 x 15.28 | 4 x 140 W install amplifier, Dante
  yamaha-xmv4280-d | XMV4280-D | 2 RU, 19 x 15.28 | 4 x 280 W install amplifier, Dante
    in Analog In {1-4}: analog-audio phoenix
    both Dante {Primary,Secondary}: dante rj45
    both Network: ethernet rj45
    out SPK Out {1-4}: speaker
    in AC Power In: power iec
  yamaha-xmv8140-d | XMV8140-D | 2 RU, 19 x 15.28 | 8 x 140 W install amplifier, Dante
  yamaha-xmv8280-d | XMV8280-D | 2 RU, 19 x 15.28 | 8 x 280 W install amplifier, Dante
    in Analog In {1-8}: analog-audio phoenix
    both Dante {Primary,Secondary}: dante rj45
    both Network: ethernet rj45
    out SPK Out {1-8}: speaker
    in AC Power In: power iec
`);
