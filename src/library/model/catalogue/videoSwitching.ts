/*
 * Hands a text table of video matrices, presentation switchers, production switchers and one
 * distribution amplifier to readProducts while the module loads, and exports what comes back. The
 * table has three levels, told apart by indentation: a heading with a folder path and a role,
 * below it one row for each model, and below that the jacks of the model. A row belongs to the
 * nearest heading above it, so moving a model to another block changes its maker and perhaps its
 * role. There is no logic here; the layout of the text is the whole contract with the reader.
 */
import { readProducts } from "./productRows";

/**
 * A model row holds id, name, size and description between bars; a jack row holds direction, name,
 * format and, where given, a connector. Braces stand for a run or a list of jacks: "HDMI In {1-4}"
 * is four inputs, "{3A,4A}" two outputs. Numbers may run on across connectors: DTP CrossPoint 84
 * 4K has HDMI In 1 to 6 and DTP In 7 to 8, which makes the eight inputs of its 8x4. The role
 * stands on the heading, so Extron has a second block with the same path for its distribution
 * amplifier. A backtick or a dollar sign before a brace would break the literal.
 */
export const videoSwitching = readProducts(`
Video / Switching / Matrices / AVPro Edge: switcher
  avpro-edge-ac-mx-42 | AC-MX-42 | 1 RU, 19 x 8 | 4x2 HDMI matrix for 4K/60 with extracted audio
    out Audio Out {1-2}: analog-audio phoenix
    in HDMI In {1-4}: hdmi hdmi
    out HDMI Out {1-2}: hdmi hdmi
    out Optical Out {1-2}: spdif toslink
    both RS-232: rs232 phoenix
    in IR In: ir 3-5mm
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  avpro-edge-ac-mx-88 | AC-MX-88 | 2 RU, 19 x 10 | 8x8 HDMI matrix for 4K/60 with extracted audio
    out Audio Out {1-8}: analog-audio phoenix
    in HDMI In {1-8}: hdmi hdmi
    out HDMI Out {1-8}: hdmi hdmi
    out Optical Out {1-8}: spdif toslink
    both RS-232: rs232 phoenix
    in IR In: ir 3-5mm
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Video / Switching / Matrices / Blackmagic Design: switcher
  blackmagic-smart-videohub-12x12 | Smart Videohub 12x12 | 1 RU, 19 x 6 | 12x12 SDI router with front panel control, up to 6G-SDI
    in SDI In {1-12}: sdi bnc
    out SDI Out {1-12}: sdi bnc
    both USB: usb usb-mini-b
    both RS-422: rs485
    in Ref In: sync bnc
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  blackmagic-videohub-20x20-12g | Videohub 20x20 12G | 1 RU, 19 x 6 | 20x20 SDI router up to 12G-SDI
    in SDI In {1-20}: 12g-sdi bnc
    out SDI Out {1-20}: 12g-sdi bnc
    both USB: usb usb-c
    both RS-422: rs485
    in Ref In: sync bnc
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  blackmagic-videohub-40x40-12g | Videohub 40x40 12G | 2 RU, 19 x 6 | 40x40 SDI router up to 12G-SDI
    in SDI In {1-40}: 12g-sdi bnc
    out SDI Out {1-40}: 12g-sdi bnc
    both USB: usb usb-c
    both RS-422: rs485
    in Ref In: sync bnc
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Video / Switching / Matrices / Crestron: switcher
  switcher-crestron-hd-md4x2 | HD-MD4X2-4K-E | 1 RU, 19 x 7.9 | 4x2 HDMI switcher for 4K sources
    out Audio Out {1-2}: analog-audio phoenix
    in HDMI In {1-4}: hdmi hdmi
    out HDMI Out {1-2}: hdmi hdmi
    both RS-232: rs232 phoenix
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel
  switcher-crestron-hd-md8x8-4k-e | HD-MD8X8-4K-E | 2 RU, 19 x 9.5 | 8x8 HDMI matrix for 4K sources with two audio outputs
    out Aux Out {1-2}: analog-audio phoenix
    in HDMI In {1-8}: hdmi hdmi
    out HDMI Out {1-8}: hdmi hdmi
    both RS-232: rs232 phoenix
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Video / Switching / Matrices / Extron: switcher
  switcher-extron-dxp-88 | DXP 88 HD 4K PLUS | 1 RU, 19 x 9.5 | 8x8 HDMI matrix for 4K/60 with audio de-embedding
    out Audio Out {1-4}: analog-audio phoenix
    in HDMI In {1-8}: hdmi hdmi
    out HDMI Out {1-8}: hdmi hdmi
    out S/PDIF Out {1-4}: spdif rca
    both Config: usb usb-mini-b
    both Remote RS-232: rs232 phoenix
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Video / Switching / Matrices / Kramer: switcher
  kramer-vs-42h2 | VS-42H2 | 1 RU, 19 x 9.3 | 4x2 HDMI matrix for 4K HDR with audio outputs
    out Audio Out {1-2}: analog-audio phoenix
    in HDMI In {1-4}: hdmi hdmi
    out HDMI Out {1-2}: hdmi hdmi
    out S/PDIF Out {1-2}: spdif rca
    both RS-232: rs232 phoenix
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Video / Switching / Matrices / Lightware: switcher
  lightware-mx2-8x8-hdmi20 | MX2-8x8-HDMI20-L | 2 RU, 19 x 10 | 8x8 HDMI matrix for 4K/60
    in HDMI In {1-8}: hdmi hdmi
    out HDMI Out {1-8}: hdmi hdmi
    both USB: usb usb-mini-b
    both RS-232: rs232
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Video / Switching / Presentation / Atlona: switcher
  atlona-at-ome-ps62 | AT-OME-PS62 | 1 RU, 19 x 8.66 | 6x2 presentation matrix with USB-C, HDMI and HDBaseT
    out Audio Out: analog-audio phoenix
    in DisplayPort In: displayport displayport
    in HDMI In {1-2}: hdmi hdmi
    in HDBaseT In {1-2}: hdbaset rj45
    out HDMI Out: hdmi hdmi
    out HDBaseT Out: hdbaset rj45
    both USB-C In: usb usb-c
    both USB Host: usb usb-b
    both USB Device {1-2}: usb usb-a
    both RS-232: rs232 phoenix
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  atlona-at-ome-ms42 | AT-OME-MS42 | 8.6 x 6.5 x 1.73 | 4x2 matrix with USB-C, DisplayPort, HDMI and USB hub
    out Audio Out: analog-audio phoenix
    in DisplayPort In: displayport displayport
    in HDMI In {1-2}: hdmi hdmi
    out HDMI Out: hdmi hdmi
    out HDBaseT Out: hdbaset rj45
    both USB-C In: usb usb-c
    both USB Host: usb usb-b
    both USB Device {1-2}: usb usb-a
    both RS-232: rs232 phoenix
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel

Video / Switching / Presentation / Aurora Multimedia: switcher
  aurora-asp-42 | ASP-42 | ½ RU, 9.5 x 10 | 4x2 HDMI matrix switcher
    in HDMI In {1-4}: hdmi hdmi
    out HDMI Out {1-2}: hdmi hdmi
    both RS-232: rs232 phoenix
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel

Video / Switching / Presentation / Blackmagic Design: switcher
  blackmagic-atem-mini-pro | ATEM Mini Pro | 9.35 x 4.07 x 1.43 | Live production switcher with four HDMI inputs and streaming
    in Mic In {1-2}: analog-audio 3-5mm
    in HDMI In {1-4}: hdmi hdmi
    out HDMI Out: hdmi hdmi
    both USB-C: usb usb-c
    both LAN: ethernet rj45
    in 12V DC In: power dc-barrel
  blackmagic-atem-mini-extreme | ATEM Mini Extreme | 14.76 x 5.31 x 1.75 | Live production switcher with eight HDMI inputs and streaming
    in Mic In {1-2}: analog-audio 3-5mm
    out Headphone: analog-audio 3-5mm
    in HDMI In {1-8}: hdmi hdmi
    out HDMI Out {1-2}: hdmi hdmi
    both USB-C {1-2}: usb usb-c
    both LAN: ethernet rj45
    in 12V DC In: power dc-barrel
  blackmagic-atem-2me-constellation-hd | ATEM 2 M/E Constellation HD | 1 RU, 19 x 7 | Production switcher with 20 SDI inputs and 12 SDI outputs
    in Audio In {1-2}: analog-audio quarter-inch
    out Audio Out {1-2}: analog-audio quarter-inch
    in SDI In {1-20}: 3g-sdi bnc
    out SDI Out {1-12}: 3g-sdi bnc
    out Multi View Out {1-2}: 3g-sdi bnc
    both USB-C: usb usb-c
    in Ref In: sync bnc
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Video / Switching / Presentation / Extron: switcher
  extron-dtp-crosspoint-84-4k | DTP CrossPoint 84 4K | 2 RU, 19 x 12 | 8x4 scaling presentation matrix with twisted pair links
    in Mic/Line In {1-4}: analog-audio phoenix
    in Audio In {1-6}: analog-audio phoenix
    out Audio Out {1-4}: analog-audio phoenix
    in HDMI In {1-6}: hdmi hdmi
    in DTP In {7-8}: hdbaset rj45
    out HDMI Out {1-2}: hdmi hdmi
    out HDMI Out {3A,4A}: hdmi hdmi
    out DTP Out {3B,4B}: hdbaset rj45
    out S/PDIF Out: spdif rca
    both DMP Expansion: dmp-expansion rj45
    both Config: usb usb-mini-b
    both Over TP In {7-8}: rs232 phoenix
    both Over TP Out {3-4}: rs232 phoenix
    both Remote RS-232: rs232 phoenix
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  extron-dtp-crosspoint-108-4k | DTP CrossPoint 108 4K | 3 RU, 19 x 12 | 10x8 scaling presentation matrix with twisted pair links
    in Mic/Line In {1-4}: analog-audio phoenix
    in Audio In {1-6}: analog-audio phoenix
    out Audio Out {1-4}: analog-audio phoenix
    in HDMI In {1-6}: hdmi hdmi
    in DTP In {7-10}: hdbaset rj45
    out HDMI Out {1-4}: hdmi hdmi
    out HDMI Out {5A,6A}: hdmi hdmi
    out DTP Out {5B,6B}: hdbaset rj45
    out DTP Out {7-8}: hdbaset rj45
    out S/PDIF Out: spdif rca
    both DMP Expansion: dmp-expansion rj45
    both Config: usb usb-mini-b
    both Over TP In {7-10}: rs232 phoenix
    both Over TP Out {5-8}: rs232 phoenix
    both Remote RS-232: rs232 phoenix
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  extron-sw4-hd-4k-plus | SW4 HD 4K PLUS | ½ RU, 8.75 x 6 | Four-input HDMI switcher for 4K/60
    in HDMI In {1-4}: hdmi hdmi
    out HDMI Out: hdmi hdmi
    both Config: usb usb-mini-b
    both RS-232: rs232 phoenix
    both Contact/Tally: gpio phoenix
    in 12V DC In: power phoenix

Video / Switching / Presentation / Extron: distribution
  extron-da4-hd-4k-plus | DA4 HD 4K PLUS | ½ RU, 8.75 x 6 | HDMI distribution amplifier, one input to four outputs
    in HDMI In: hdmi hdmi
    out HDMI Out {1-4}: hdmi hdmi
    both Config: usb usb-mini-b
    both RS-232: rs232 phoenix
    in 12V DC In: power phoenix

Video / Switching / Presentation / Roland: switcher
  roland-v-8hd | V-8HD | 12.6 x 9.41 x 4.02 | Production switcher with eight HDMI inputs and built-in monitor
    in Audio In {L,R}: analog-audio rca
    out Audio Out {L,R}: analog-audio rca
    out Phones: analog-audio 3-5mm
    in HDMI In {1-8}: hdmi hdmi
    out HDMI Out {1-3}: hdmi hdmi
    both USB Memory: usb usb-a
    both Remote: usb
    in CTL/EXP {1-2}: gpio quarter-inch
    in DC Power In: power dc-barrel
  roland-v-60hd | V-60HD | 17.2 x 9.96 x 4.02 | Production switcher with SDI, HDMI and VGA inputs
    in Audio In {1-2}: analog-audio xlr-quarter-inch-combo
    in Audio In {3-4}: analog-audio rca
    out Audio Out {L,R}: analog-audio xlr-3-male
    out Phones: analog-audio quarter-inch
    in SDI In {1-4}: 3g-sdi bnc
    in HDMI In {5-6}: hdmi hdmi
    in RGB In 6: vga vga
    out SDI Out {1-2}: 3g-sdi bnc
    out HDMI Out {1-2}: hdmi hdmi
    out Multi-View Out: hdmi hdmi
    both USB Memory: usb usb-a
    both RS-232: rs232 dsub-9
    out Tally/GPO: gpio
    in CTL/EXP: gpio quarter-inch
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel
`);
