/*
 * Turns a text table of ceiling, column, line array, monitor, pendant, point source, subwoofer and
 * surface-mount loudspeakers into catalogue items, using the same `readProducts` notation as the
 * displays. Parsing happens while the module loads, so an exception thrown there would also stop
 * `catalogueItems` from being built, since its module imports this one. The exported
 * `loudspeakers` is spread into that list between the amplifiers and the video switching products.
 * Every heading here ends in the kind `speaker`, so passive, active and network models differ only
 * in their category path, row text and port lists.
 */
import { readProducts } from "./productRows";

/**
 * One maker's section can hold several runs, split wherever the wiring differs: `danley-sm100`
 * stands apart from `danley-sm100m` because it has a single `terminal-strip` input instead of an
 * `nl4` input and link. Adding a row above the wrong port list gives it the wrong connectors.
 * Braces also take letters: `Input 2 {L,R}` on the DBR models means two RCA ports, beside the
 * combo ports of `Input {1-2}`. Ids are written by hand and can't be worked out from maker and
 * model, as `speaker-jbl-control-26c` shows. The text is a template literal, so a backtick, a
 * backslash or `${` in a description would be read as TypeScript syntax, while plain braces are
 * not.
 */
export const loudspeakers = readProducts(`
Audio / Loudspeakers / Ceiling / Apart: speaker
  apart-cm3t    | CM3T    | 4.13 x 4.13 x 2.91 | 3 in loudspeaker, 70/100 V or 16 ohm
  apart-cm4     | CM4     | 5.31 x 5.31 x 4.21 | 4 in loudspeaker with back can, 16 ohm
  apart-cm4t    | CM4T    | 5.31 x 5.31 x 2.91 | 4 in loudspeaker, 70/100 V or 16 ohm
  apart-cmx20dt | CMX20DT | 9.84 x 9.84 x 3.43 | 8 in two-way, 70/100 V or 16 ohm
    in SPK In: speaker

Audio / Loudspeakers / Ceiling / Biamp: speaker
  biamp-desono-c-ic6 | Desono C-IC6 | 10 x 10 x 8      | 6.5 in coaxial, 70/100 V or low impedance
  biamp-desono-d6    | Desono D6    | 12.5 x 12.5 x 11 | 6.5 in coaxial with high output, 70/100 V or low impedance
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix

Audio / Loudspeakers / Ceiling / Bogen: speaker
  bogen-hfcs1   | HFCS1   | 12.31 x 12.31 x 12   | 6.5 in coaxial, 70/100 V or 16 ohm
  bogen-hfcs1lp | HFCS1LP | 12.31 x 12.31 x 7.75 | Low-profile 6.5 in coaxial, 70/100 V or 16 ohm
    in SPK In: speaker phoenix

Audio / Loudspeakers / Ceiling / Bose Professional: speaker
  bose-freespace-fs2c     | FreeSpace FS2C     | 7.17 x 7.17 x 5.2    | 2.25 in full-range, 70/100 V or 16 ohm
  bose-freespace-fs4ce    | FreeSpace FS4CE    | 10.71 x 10.71 x 6.77 | 4.5 in full-range, 70/100 V or 8 ohm
  bose-designmax-dm2c-lp  | DesignMax DM2C-LP  | 7.8 x 7.8 x 4.33     | Low-profile 2.5 in loudspeaker, 70/100 V or 16 ohm
  bose-designmax-dm3c     | DesignMax DM3C     | 10.04 x 10.04 x 6.06 | 3.25 in two-way, 70/100 V or 8 ohm
  bose-designmax-dm5c     | DesignMax DM5C     | 11.93 x 11.93 x 8.07 | 5.25 in two-way, 70/100 V or 8 ohm
  bose-designmax-dm6c     | DesignMax DM6C     | 14.02 x 14.02 x 9.41 | 6.5 in two-way, 70/100 V or 8 ohm
  bose-designmax-dm8c     | DesignMax DM8C     | 16.1 x 16.1 x 10.04  | 8 in coaxial, 70/100 V or 8 ohm
  bose-designmax-dm8c-sub | DesignMax DM8C-SUB | 16.1 x 16.1 x 10.04  | 8 in in-ceiling subwoofer, 70/100 V or 8 ohm
  bose-edgemax-em90       | EdgeMax EM90       | 15.35 x 15.35 x 9.8  | Square loudspeaker for the wall edge, 90 degrees
  bose-edgemax-em90-lp    | EdgeMax EM90-LP    | 15.35 x 15.35 x 4.45 | Low-profile square loudspeaker for the wall edge, 90 degrees
  bose-edgemax-em180      | EdgeMax EM180      | 15.35 x 15.35 x 9.8  | Square loudspeaker for the wall edge, 180 degrees
  bose-edgemax-em180-lp   | EdgeMax EM180-LP   | 15.35 x 15.35 x 4.45 | Low-profile square loudspeaker for the wall edge, 180 degrees
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix

Audio / Loudspeakers / Ceiling / Electro-Voice: speaker
  electro-voice-evid-c4-2 | EVID C4.2 | 9.2 x 9.2 x 8.5  | 4 in coaxial, 70/100 V or 8 ohm
  electro-voice-evid-c6-2 | EVID C6.2 | 10.6 x 10.6 x 9  | 6 in coaxial, 70/100 V or 8 ohm
  electro-voice-evid-c8-2 | EVID C8.2 | 12.7 x 12.7 x 12 | 8 in coaxial, 70/100 V or 8 ohm
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix

Audio / Loudspeakers / Ceiling / Extron: speaker
  extron-sf-26ct | SF 26CT | 9.6 x 9.6 x 8.3  | 6.5 in two-way, 70/100 V
  extron-sf-28ct | SF 28CT | 12.1 x 12.1 x 10 | 8 in two-way, 70/100 V
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix

Audio / Loudspeakers / Ceiling / JBL: speaker
  speaker-jbl-control-26c | Control 26C   | 9.85 x 9.85 x 7.8 | 6.5 in two-way, 8 ohm
  jbl-control-26ct        | Control 26CT  | 9.85 x 9.85 x 7.8 | 6.5 in two-way, 70/100 V or 8 ohm
  jbl-control-24ct        | Control 24CT  | 7.75 x 7.75 x 7.5 | 4 in two-way, 70/100 V or 8 ohm
  jbl-control-14c-t       | Control 14C/T | 7.8 x 7.8 x 6.7   | 4 in coaxial, 70/100 V or 8 ohm
  jbl-control-16c-t       | Control 16C/T | 9.9 x 9.9 x 7.7   | 6.5 in coaxial, 70/100 V or 8 ohm
  jbl-control-18c-t       | Control 18C/T | 12 x 12 x 8.7     | 8 in coaxial, 70/100 V or 8 ohm
  jbl-control-47c-t       | Control 47C/T | 12.1 x 12.1 x 9.7 | 6.5 in coaxial, 70/100 V or 8 ohm
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix

Audio / Loudspeakers / Ceiling / Q-SYS: speaker
  qsys-ac-c4t       | AC-C4T       | 7.9 x 7.9 x 7.3    | 4 in two-way, 70/100 V or low impedance
  qsys-ac-c6t       | AC-C6T       | 9.9 x 9.9 x 8.2    | 6.5 in two-way, 70/100 V or low impedance
  qsys-ac-c8t       | AC-C8T       | 12 x 12 x 9        | 8 in two-way, 70/100 V or low impedance
  qsys-ad-c4t-zb    | AD-C4T-ZB    | 9.1 x 9.1 x 8.3    | 4.5 in two-way without bezel, 70/100 V or low impedance
  qsys-ad-c4t-lpzb  | AD-C4T-LPZB  | 9.1 x 9.1 x 4.2    | Low-profile 4.5 in two-way without bezel, 70/100 V or low impedance
  qsys-ad-c6t-zb    | AD-C6T-ZB    | 11.8 x 11.8 x 10   | 6.5 in two-way without bezel, 70/100 V or low impedance
  qsys-ad-c6t-lpzb  | AD-C6T-LPZB  | 11.8 x 11.8 x 5.3  | Low-profile 6.5 in two-way without bezel, 70/100 V or low impedance
  qsys-ad-c6t-hc    | AD-C6T-HC    | 13.5 x 13.5 x 12   | 6.5 in two-way for high ceilings, 70/100 V or low impedance
  qsys-ad-c6t-hp    | AD-C6T-HP    | 12 x 12 x 12       | 6.5 in two-way with high output, 70/100 V or low impedance
  qsys-ad-c8t-zb    | AD-C8T-ZB    | 14 x 14 x 10.8     | 8 in two-way without bezel, 70/100 V or low impedance
  qsys-ad-c8t-swzb  | AD-C8T-SWZB  | 14 x 14 x 13       | 8 in subwoofer without bezel, 70/100 V or low impedance
  qsys-ad-c10t-hpzb | AD-C10T-HPZB | 15.5 x 15.5 x 14.5 | 10 in two-way with high output, without bezel, 70/100 V or low impedance
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix
  qsys-ad-c-sat | AD-C.SAT | 5.3 x 5.3 x 5 | Small ceiling satellite for a subwoofer system
    in SPK In: speaker
  qsys-nl-c4 | NL-C4 | 9.1 x 9.1 x 8.3 | 4.5 in network loudspeaker powered over PoE+
    both LAN (PoE+): ethernet rj45

Audio / Loudspeakers / Ceiling / Shure: speaker
  shure-mxn5w-c | MXN5W-C | 11 x 11 x 6 | 5.25 in network loudspeaker with Dante, powered over PoE
    both Dante (PoE+): dante rj45

Audio / Loudspeakers / Ceiling / Tannoy: speaker
  tannoy-cvs-4 | CVS 4 | 7.7 x 7.7 x 6   | 4 in coaxial, 70/100 V or low impedance
  tannoy-cvs-6 | CVS 6 | 9.8 x 9.8 x 7.5 | 6 in coaxial, 70/100 V or low impedance
  tannoy-cvs-8 | CVS 8 | 11.9 x 11.9 x 9 | 8 in coaxial, 70/100 V or low impedance
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix

Audio / Loudspeakers / Column / Bose Professional: speaker
  bose-ma12   | MA12   | 4.13 x 5.04 x 38.78 | Passive column with twelve 2.25 in drivers
  bose-ma12ex | MA12EX | 4.09 x 5.47 x 38.78 | Passive column with twelve 2.25 in drivers, extended low range
    in SPK In: speaker terminal-strip

Audio / Loudspeakers / Column / JBL: speaker
  jbl-col600 | COL600 | 4.02 x 3.66 x 23.54 | 24 in slim column, 160 x 70 degrees
  jbl-col800 | COL800 | 4.02 x 3.66 x 31.5  | 32 in slim column, 70/100 V or 8 ohm
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix
  jbl-cbt-50la-1  | CBT 50LA-1  | 3.88 x 6.02 x 19.69 | Column with eight 2 in drivers, 70/100 V or 8 ohm
  jbl-cbt-100la-1 | CBT 100LA-1 | 3.88 x 6.02 x 39.37 | Column with sixteen 2 in drivers, 70/100 V or 8 ohm
  jbl-cbt-70j-1   | CBT 70J-1   | 6.69 x 9.33 x 27.36 | Two-way J-shaped column with four 5 in woofers
    in SPK In: speaker barrier-strip
    out SPK Link: speaker barrier-strip

Audio / Loudspeakers / Column / Q-SYS: speaker
  qsys-ad-s402t | AD-S402T | 3.7 x 5.3 x 13.5 | Column with four small drivers, 70/100 V or low impedance
  qsys-ad-s802t | AD-S802T | 3.7 x 5.3 x 26   | Column with eight small drivers, 70/100 V or low impedance
  qsys-ad-s162t | AD-S162T | 3.7 x 5.3 x 49   | Column with sixteen small drivers, 70/100 V or low impedance
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix

Audio / Loudspeakers / Column / Yamaha: speaker
  yamaha-vxl1-8  | VXL1-8  | 2.13 x 4.09 x 18.9  | Slim column, 170 x 40 degrees
  yamaha-vxl1-24 | VXL1-24 | 2.13 x 4.09 x 47.72 | Slim column, 180 x 25 degrees
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix

Audio / Loudspeakers / Line Array / Bose Professional: speaker
  bose-arenamatch-am10 | ArenaMatch AM10 | 30.83 x 16.54 x 16.1  | Outdoor array module, 10 degrees vertical
  bose-arenamatch-am20 | ArenaMatch AM20 | 30.83 x 16.38 x 17.2  | Outdoor array module, 20 degrees vertical
  bose-arenamatch-am40 | ArenaMatch AM40 | 30.83 x 15.75 x 19.25 | Outdoor array module, 40 degrees vertical
    in SPK In: speaker nl4
    out SPK Link: speaker nl4

Audio / Loudspeakers / Line Array / JBL: speaker
  jbl-vrx932la-1 | VRX932LA-1 | 23.5 x 17.48 x 13.74 | Passive 12 in two-way array loudspeaker, 100 x 15 degrees
    in SPK In: speaker nl4
    out SPK Link: speaker nl4

Audio / Loudspeakers / Monitors / Fulcrum Acoustic: speaker
  fulcrum-fw15 | FW15 | 25 x 20 x 15 | Passive 15 in coaxial stage monitor
    in SPK In: speaker nl4
    out SPK Link: speaker nl4

Audio / Loudspeakers / Monitors / Genelec: speaker
  genelec-8010a | 8010A | 4.76 x 4.57 x 7.68   | Active 3 in two-way studio monitor
  genelec-8020d | 8020D | 5.94 x 5.59 x 9.53   | Active 4 in two-way studio monitor
  genelec-8030c | 8030C | 7.44 x 7.01 x 11.77  | Active 5 in two-way studio monitor
  genelec-8040b | 8040B | 9.33 x 8.78 x 14.37  | Active 6.5 in two-way studio monitor
  genelec-8050b | 8050B | 11.26 x 10.94 x 17.8 | Active 8 in two-way studio monitor
    in Line In: analog-audio xlr-3-female
    in AC Power In: power iec

Audio / Loudspeakers / Monitors / JBL: speaker
  jbl-305p-mkii | 305P MkII | 7.28 x 9.09 x 11.73 | Active 5 in two-way studio monitor
  jbl-306p-mkii | 306P MkII | 8.82 x 11.1 x 14.21 | Active 6.5 in two-way studio monitor
  jbl-308p-mkii | 308P MkII | 10 x 12.13 x 16.5   | Active 8 in two-way studio monitor
    in XLR In: analog-audio xlr-3-female
    in TRS In: analog-audio quarter-inch
    in AC Power In: power iec-c14

Audio / Loudspeakers / Monitors / Yamaha: speaker
  yamaha-hs5 | HS5 | 6.69 x 8.74 x 11.22  | Active 5 in two-way studio monitor
  yamaha-hs7 | HS7 | 8.27 x 11.18 x 13.07 | Active 6.5 in two-way studio monitor
  yamaha-hs8 | HS8 | 9.84 x 13.15 x 15.35 | Active 8 in two-way studio monitor
    in XLR In: analog-audio xlr-3-female
    in TRS In: analog-audio quarter-inch
    in AC Power In: power iec

Audio / Loudspeakers / Pendant / Bose Professional: speaker
  bose-freespace-fs2p      | FreeSpace FS2P      | 5.87 x 5.87 x 8.46    | 2.25 in full-range, 70/100 V or 16 ohm
  bose-designmax-dm3p      | DesignMax DM3P      | 8.15 x 8.15 x 9.76    | 3.25 in two-way, 70/100 V or 8 ohm
  bose-designmax-dm5p      | DesignMax DM5P      | 10.2 x 10.2 x 11.81   | 5.25 in two-way, 70/100 V or 8 ohm
  bose-designmax-dm6pe     | DesignMax DM6PE     | 12.13 x 12.13 x 14.76 | Outdoor 6.5 in two-way, 70/100 V or 8 ohm
  bose-designmax-dm10p-sub | DesignMax DM10P-SUB | 15.75 x 15.75 x 15.08 | 10 in pendant subwoofer, 70/100 V or 8 ohm
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix

Audio / Loudspeakers / Pendant / Electro-Voice: speaker
  electro-voice-evid-p6-2 | EVID P6.2 | 11.5 x 11.5 x 12.5 | 6 in coaxial, 70/100 V or 8 ohm
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix

Audio / Loudspeakers / Pendant / JBL: speaker
  jbl-control-64p-t | Control 64P/T | 8 x 8 x 9 | 4 in full-range, 70/100 V or 8 ohm
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix

Audio / Loudspeakers / Pendant / Q-SYS: speaker
  qsys-ad-p4t | AD-P4T | 8 x 8 x 9.5      | 4.5 in two-way, 70/100 V or low impedance
  qsys-ad-p6t | AD-P6T | 10.6 x 10.6 x 13 | 6.5 in two-way, 70/100 V or low impedance
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix
  qsys-ad-p-sat  | AD-P.SAT  | 5.5 x 5.5 x 6.2 | Small pendant satellite for a subwoofer system
  qsys-ad-p-halo | AD-P.HALO | 16 x 16 x 14    | Pendant loudspeaker for a subwoofer and satellite system
    in SPK In: speaker
  qsys-nl-p4 | NL-P4 | 8 x 8 x 9.5 | 4.5 in network pendant powered over PoE+
    both LAN (PoE+): ethernet rj45

Audio / Loudspeakers / Point Source / Bose Professional: speaker
  bose-amm108      | AMM108      | 12.52 x 10.55 x 12.52 | Passive 8 in two-way, 110 x 60 degrees
  bose-amm112      | AMM112      | 17.99 x 15.08 x 17.99 | Passive 12 in two-way, 110 x 60 degrees
  bose-forum-fc108 | Forum FC108 | 12.52 x 10.98 x 12.52 | Passive 8 in two-way, 110 x 60 degrees
  bose-forum-fc112 | Forum FC112 | 17.99 x 14.06 x 17.99 | Passive 12 in two-way, 110 x 60 degrees
    in SPK In: speaker nl4
    out SPK Link: speaker nl4
  bose-amu105 | AMU105 | 11.97 x 7.48 x 5.98  | Outdoor 5.25 in two-way, 70/100 V or 8 ohm
  bose-amu108 | AMU108 | 18.5 x 10.31 x 9.25  | Outdoor 8 in two-way, 70/100 V or 8 ohm
  bose-amu206 | AMU206 | 21.73 x 9.21 x 7.52  | Outdoor dual 6 in two-way, 70/100 V or 8 ohm
  bose-amu208 | AMU208 | 27.01 x 10.31 x 9.25 | Outdoor dual 8 in two-way, 70/100 V or 8 ohm
    in SPK In: speaker terminal-strip

Audio / Loudspeakers / Point Source / Danley: speaker
  danley-j1-94    | J1-94   | 45 x 30 x 60      | Passive large-format horn, 90 x 40 degrees
  danley-mini-180 | Mini180 | 18.5 x 9.5 x 12.5 | Passive loudspeaker with two 8 in coaxial drivers, 180 x 90 degrees
    in SPK In: speaker
  danley-sh46   | SH46   | 22.3 x 22.7 x 29   | Passive three-way horn, 40 x 60 degrees
  danley-sh50   | SH50   | 28 x 25.5 x 28     | Passive three-way horn, 50 x 50 degrees
  danley-sh60   | SH60   | 28 x 22 x 28       | Passive three-way horn, 60 x 60 degrees
  danley-sh62   | SH62   | 36 x 30 x 22.5     | Passive three-way horn, 60 x 20 degrees
  danley-sh64   | SH64   | 34 x 25 x 26.5     | Passive three-way horn, 60 x 40 degrees
  danley-sh75   | SH75   | 20 x 13 x 14.5     | Passive horn with two 8 in woofers, 70 x 50 degrees
  danley-shmini | SHMini | 10 x 10.5 x 10     | Passive 8 in coaxial, 100 degrees conical
  danley-sm60f  | SM60F  | 20.6 x 16.3 x 20.6 | Passive full-range moulded horn, 60 x 60 degrees
  danley-sm60m  | SM60M  | 20.6 x 16.3 x 20.6 | Passive mid-high moulded horn, 60 x 60 degrees
  danley-sm80   | SM80   | 24 x 12.75 x 25.5  | Passive 12 in coaxial moulded horn, 80 degrees conical
  danley-sm100f | SM100F | 20.5 x 19 x 33.5   | Passive full-range loudspeaker with moulded horn
  danley-sh25   | SH25   | 28 x 42 x 28       | Passive three-way horn, 25 x 25 degrees
  danley-sh96   | SH96   | 45 x 28 x 26.5     | Passive three-way horn, 90 x 60 degrees
  danley-sh96ho | SH96HO | 45 x 28 x 26.5     | Passive three-way horn with high output, 90 x 60 degrees
  danley-sh69   | SH69   | 22.5 x 25 x 36     | Passive three-way horn, 60 x 90 degrees
  danley-sh95   | SH95   | 33 x 19 x 19       | Passive three-way horn, 90 x 50 degrees
  danley-sm80m  | SM80M  | 24 x 12.75 x 25.5  | Passive coaxial moulded horn, 80 degrees conical
  danley-sm100m | SM100M | 20.5 x 9 x 20.5    | Passive coaxial moulded horn, 110 degrees conical
  danley-sm96   | SM96   | 28 x 18 x 20       | Passive moulded horn, 90 x 60 degrees
  danley-os80   | OS80   | 24 x 12.75 x 25.5  | Passive weatherproof coaxial horn, 80 degrees conical
    in SPK In: speaker nl4
    out SPK Link: speaker nl4
  danley-sm100 | SM100 | 20.5 x 9 x 20.5 | Passive 8 in coaxial moulded horn, 110 degrees conical
    in SPK In: speaker terminal-strip

Audio / Loudspeakers / Point Source / EAW: speaker
  eaw-mkc50 | MKC50 | 6.5 x 5.55 x 9.25   | Passive compact loudspeaker, 110 x 110 degrees
  eaw-mkc60 | MKC60 | 8.19 x 8.11 x 12.76 | Passive compact loudspeaker, 110 x 110 degrees
    in SPK In: speaker
  eaw-mkc80  | MKC80  | 10.04 x 10.51 x 16.61 | Passive loudspeaker, 90 x 60 degrees
  eaw-mkc120 | MKC120 | 14.45 x 13.43 x 22.4  | Passive loudspeaker, 90 x 60 degrees
    in SPK In: speaker nl4
    out SPK Link: speaker nl4

Audio / Loudspeakers / Point Source / Electro-Voice: speaker
  electro-voice-evc-1082 | EVC-1082 | 9.76 x 10.91 x 19.37  | Passive loudspeaker, 90 x 60 degrees
  electro-voice-evc-1122 | EVC-1122 | 15.55 x 15.79 x 24.25 | Passive loudspeaker, 90 x 55 degrees
  electro-voice-evc-1152 | EVC-1152 | 17.05 x 17.76 x 26.93 | Passive loudspeaker, 90 x 55 degrees
    in SPK In: speaker nl4
    out SPK Link: speaker nl4
  electro-voice-zlx-12p | ZLX-12P | 14.02 x 14.02 x 24.02 | Active 12 in two-way loudspeaker
  electro-voice-zlx-15p | ZLX-15P | 16.65 x 15.08 x 26.97 | Active 15 in two-way loudspeaker
    in Input {1-2}: analog-audio xlr-quarter-inch-combo
    in Aux In: analog-audio 3-5mm
    out Link Out: analog-audio xlr-3-male
    in AC Power In: power iec-c14

Audio / Loudspeakers / Point Source / Fulcrum Acoustic: speaker
  fulcrum-cx8    | CX8    | 14.25 x 11.73 x 11.69 | Passive 8 in coaxial loudspeaker
  fulcrum-dx12   | DX12   | 17.99 x 15.98 x 27.99 | Passive dual 12 in coaxial loudspeaker
  fulcrum-cx12   | CX12   | 14.5 x 14 x 22        | Passive 12 in coaxial loudspeaker
  fulcrum-cx15   | CX15   | 18 x 17 x 27          | Passive 15 in coaxial loudspeaker
  fulcrum-ccx8   | CCX8   | 11.7 x 13.5 x 16.5    | Passive cardioid 8 in coaxial loudspeaker
  fulcrum-ccx12  | CCX12  | 14.5 x 17 x 24        | Passive cardioid 12 in coaxial loudspeaker
  fulcrum-ccx15  | CCX15  | 18 x 20 x 29          | Passive cardioid 15 in coaxial loudspeaker
  fulcrum-dx15   | DX15   | 20 x 18 x 34          | Passive dual 15 in coaxial loudspeaker
  fulcrum-dx896  | DX896  | 11.7 x 11.7 x 21      | Passive dual 8 in coaxial, 90 x 60 degrees
  fulcrum-fx896  | FX896  | 11.7 x 11.7 x 15      | Passive 8 in coaxial, 90 x 60 degrees
  fulcrum-fx1295 | FX1295 | 14.5 x 14 x 22        | Passive 12 in coaxial loudspeaker
    in SPK In: speaker nl4
    out SPK Link: speaker nl4

Audio / Loudspeakers / Point Source / JBL: speaker
  jbl-ac18-95 | AC18/95 | 9.3 x 10.5 x 17.9 | Passive 8 in two-way, 90 x 50 degrees
  jbl-ac18-26 | AC18/26 | 9.3 x 10.5 x 17.9 | Passive 8 in two-way, 120 x 60 degrees
  jbl-ac28-95 | AC28/95 | 9.3 x 10.5 x 28   | Passive dual 8 in two-way, 90 x 50 degrees
  jbl-ac28-26 | AC28/26 | 9.3 x 10.5 x 28   | Passive dual 8 in two-way, 120 x 60 degrees
    in SPK In: speaker nl4
    out SPK Link: speaker barrier-strip

Audio / Loudspeakers / Point Source / L-Acoustics: speaker
  l-acoustics-5xt | 5XT | 6.5 x 6.5 x 6.5 | Passive compact loudspeaker, 110 x 110 degrees
    in SPK In: speaker nl4
    out SPK Link: speaker nl4

Audio / Loudspeakers / Point Source / Martin Audio: speaker
  martin-audio-fp4 | FlexPoint FP4 | 5.12 x 4.96 x 5.12 | Passive compact loudspeaker, 110 x 110 degrees
    in SPK In: speaker
  martin-audio-fp6  | FlexPoint FP6  | 8.66 x 7.76 x 12.64   | Passive loudspeaker, 100 x 80 degrees
  martin-audio-fp8  | FlexPoint FP8  | 11.02 x 10.43 x 14.8  | Passive loudspeaker, 100 x 80 degrees
  martin-audio-fp12 | FlexPoint FP12 | 15.35 x 13.62 x 20.51 | Passive loudspeaker, 90 x 60 degrees
  martin-audio-fp15 | FlexPoint FP15 | 18.11 x 16.54 x 23.66 | Passive loudspeaker, 80 x 50 degrees
    in SPK In: speaker nl4
    out SPK Link: speaker nl4

Audio / Loudspeakers / Point Source / QSC: speaker
  qsc-k8-2  | K8.2  | 11.02 x 10.59 x 17.68 | Active 8 in two-way loudspeaker
  qsc-k10-2 | K10.2 | 12.6 x 11.81 x 20.43  | Active 10 in two-way loudspeaker
  qsc-k12-2 | K12.2 | 14.02 x 13.78 x 23.7  | Active 12 in two-way loudspeaker
    in Input {A,B}: analog-audio xlr-quarter-inch-combo
    in Input C: analog-audio 3-5mm
    out Output {A,B}: analog-audio xlr-3-male
    out Mix Out: analog-audio xlr-3-male
    in AC Power In: power iec-c14

Audio / Loudspeakers / Point Source / Yamaha: speaker
  yamaha-dbr10 | DBR10 | 12.13 x 11.38 x 19.41 | Active 10 in two-way loudspeaker
  yamaha-dbr12 | DBR12 | 14.8 x 13.7 x 23.66   | Active 12 in two-way loudspeaker
  yamaha-dbr15 | DBR15 | 17.91 x 14.88 x 27.56 | Active 15 in two-way loudspeaker
    in Input {1-2}: analog-audio xlr-quarter-inch-combo
    in Input 2 {L,R}: analog-audio rca
    out Output: analog-audio xlr-3-male
    in AC Power In: power iec

Audio / Loudspeakers / Subwoofers / Bose Professional: speaker
  bose-designmax-dm10s-sub | DesignMax DM10S-SUB | 12.44 x 12.72 x 19.76 | 10 in surface-mount subwoofer, 70/100 V or 8 ohm
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix
  bose-ams115   | AMS115   | 18.5 x 20 x 18.5      | Passive 15 in subwoofer
  bose-mb210-wr | MB210-WR | 25.94 x 17.72 x 11.46 | Outdoor passive dual 10 in subwoofer
    in SPK In: speaker nl4
    out SPK Link: speaker nl4

Audio / Loudspeakers / Subwoofers / Fulcrum Acoustic: speaker
  fulcrum-sub112 | Sub112 | 15 x 17 x 17  | Passive 12 in subwoofer
  fulcrum-sub115 | Sub115 | 18 x 21 x 20  | Passive 15 in subwoofer
  fulcrum-sub118 | Sub118 | 22 x 26 x 22  | Passive 18 in subwoofer
  fulcrum-sub215 | Sub215 | 36 x 23 x 19  | Passive dual 15 in subwoofer
  fulcrum-us208  | US208  | 26 x 7.5 x 14 | Passive dual 8 in subwoofer
  fulcrum-us212  | US212  | 36 x 9 x 18   | Passive dual 12 in subwoofer
  fulcrum-us221  | US221  | 54 x 15 x 30  | Passive dual 21 in subwoofer
  fulcrum-cs118  | CS118  | 24 x 32 x 24  | Passive cardioid 18 in subwoofer
  fulcrum-cs121  | CS121  | 27 x 36 x 27  | Passive cardioid 21 in subwoofer
    in SPK In: speaker nl4
    out SPK Link: speaker nl4

Audio / Loudspeakers / Subwoofers / JBL: speaker
  jbl-vrx918s | VRX918S | 23.5 x 29.49 x 20 | Passive 18 in flying subwoofer
    in SPK In: speaker nl4
    out SPK Link: speaker nl4

Audio / Loudspeakers / Subwoofers / Q-SYS: speaker
  qsys-ad-s28tw  | AD-S28Tw  | 22 x 12 x 11 | Dual 8 in surface-mount subwoofer, 70/100 V or low impedance
  qsys-ad-s112sw | AD-S112sw | 15 x 17 x 17 | 12 in surface-mount subwoofer
    in SPK In: speaker nl4
    out SPK Link: speaker nl4
  qsys-ad-c-sub | AD-C.SUB | 11.8 x 11.8 x 12 | In-ceiling subwoofer for small satellites
  qsys-ad-p-sub | AD-P.SUB | 12 x 12 x 14     | Pendant subwoofer for small satellites
  qsys-ad-s-sub | AD-S.SUB | 17 x 9 x 13      | Surface-mount subwoofer for small satellites
    in SPK In: speaker

Audio / Loudspeakers / Surface Mount / Bogen: speaker
  bogen-mb8tsq | MB8TSQ | 11.63 x 4.25 x 11.63 | 8 in loudspeaker in a steel box, 25/70 V
    in SPK In: speaker terminal-strip

Audio / Loudspeakers / Surface Mount / Bose Professional: speaker
  bose-freespace-fs2se | FreeSpace FS2SE | 4.45 x 4.49 x 7.17  | 2.25 in full-range, 70/100 V or 16 ohm
  bose-freespace-fs4se | FreeSpace FS4SE | 6.73 x 6.85 x 10    | 4.5 in full-range, 70/100 V or 8 ohm
  bose-designmax-dm3se | DesignMax DM3SE | 6.06 x 6.1 x 9.13   | 3.25 in two-way, 70/100 V or 8 ohm
  bose-designmax-dm5se | DesignMax DM5SE | 7.56 x 7.76 x 11.26 | 5.25 in two-way, 70/100 V or 8 ohm
  bose-designmax-dm6se | DesignMax DM6SE | 8.74 x 9.02 x 13.39 | 6.5 in two-way, 70/100 V or 8 ohm
  bose-designmax-dm8se | DesignMax DM8SE | 9.8 x 10.04 x 15.55 | 8 in coaxial, 70/100 V or 8 ohm
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix

Audio / Loudspeakers / Surface Mount / Danley: speaker
  danley-go2-8cx | GO2 8CX | 22 x 9 x 12.75 | Passive weatherproof 8 in coaxial loudspeaker
    in SPK In: speaker

Audio / Loudspeakers / Surface Mount / Electro-Voice: speaker
  electro-voice-evid-s4-2  | EVID-S4.2  | 5.51 x 4.65 x 7.6   | Compact loudspeaker, 110 x 110 degrees
  electro-voice-evid-s5-2  | EVID-S5.2  | 7.09 x 5.94 x 10.04 | Loudspeaker, 90 x 90 degrees
  electro-voice-evid-s5-2x | EVID-S5.2X | 7.09 x 5.94 x 10.04 | Weatherproof loudspeaker, 90 x 90 degrees
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix

Audio / Loudspeakers / Surface Mount / Fulcrum Acoustic: speaker
  fulcrum-rx4 | RX4 | 5.31 x 5.2 x 5      | Passive compact loudspeaker, 100 x 100 degrees
  fulcrum-rx5 | RX5 | 8.66 x 5.94 x 5.98  | Passive compact loudspeaker, 90 x 75 degrees
  fulcrum-rx6 | RX6 | 10.75 x 6.06 x 7.24 | Passive compact loudspeaker, 90 x 75 degrees
  fulcrum-rx8 | RX8 | 12.72 x 9.25 x 9.02 | Passive loudspeaker, 90 x 75 degrees
    in SPK In: speaker

Audio / Loudspeakers / Surface Mount / Genelec: speaker
  genelec-4010a | 4010A | 4.76 x 4.57 x 7.13  | Active 3 in two-way installation loudspeaker
  genelec-4020c | 4020C | 5.94 x 5.59 x 8.9   | Active 4 in two-way installation loudspeaker
  genelec-4030c | 4030C | 7.44 x 7.01 x 11.22 | Active 5 in two-way installation loudspeaker
    in Line In: analog-audio phoenix
    in AC Power In: power iec

Audio / Loudspeakers / Surface Mount / JBL: speaker
  jbl-ac25 | AC25 | 5.91 x 7.01 x 14.84 | Passive compact two-way, 90 x 90 degrees
    in SPK In: speaker nl4
    out SPK Link: speaker barrier-strip
  jbl-slp12-t | SLP12/T | 9.06 x 3.94 x 9.76   | Low-profile on-wall loudspeaker
  jbl-slp14-t | SLP14/T | 10.35 x 3.94 x 11.26 | Low-profile on-wall loudspeaker, 140 x 120 degrees
    in SPK In: speaker
  jbl-control-25-1 | Control 25-1 | 7.4 x 5.8 x 9.3 | 5.25 in two-way, 70/100 V or 8 ohm
  jbl-control-28-1 | Control 28-1 | 11 x 9 x 15     | 8 in two-way, 70/100 V or 8 ohm
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix
  jbl-control-30 | Control 30 | 14.2 x 12 x 19.5 | 10 in three-way, 70/100 V or 8 ohm
  jbl-awc82      | AWC82      | 11 x 10.5 x 16   | Weatherproof 8 in coaxial, 70/100 V or 8 ohm
    in SPK In: speaker barrier-strip

Audio / Loudspeakers / Surface Mount / L-Acoustics: speaker
  l-acoustics-x4i | X4i | 4.57 x 3.9 x 4.57   | Passive compact loudspeaker, 110 x 110 degrees
  l-acoustics-x6i | X6i | 7.36 x 6.69 x 14.25 | Passive compact loudspeaker, 90 x 90 degrees
    in SPK In: speaker

Audio / Loudspeakers / Surface Mount / Q-SYS: speaker
  qsys-ac-s4t  | AC-S4T  | 6 x 5.6 x 9        | 4 in two-way, 70/100 V or low impedance
  qsys-ac-s6t  | AC-S6T  | 8.3 x 7.7 x 12.6   | 6.5 in two-way, 70/100 V or low impedance
  qsys-ad-s4t  | AD-S4T  | 6.1 x 5.7 x 9.2    | 4.5 in two-way, 70/100 V or low impedance
  qsys-ad-s5t  | AD-S5T  | 7.3 x 7 x 11.2     | 5.25 in two-way, 70/100 V or low impedance
  qsys-ad-s6t  | AD-S6T  | 8.6 x 8.2 x 13     | 6.5 in two-way, 70/100 V or low impedance
  qsys-ad-s8t  | AD-S8T  | 10.6 x 10.1 x 16.3 | 8 in two-way, 70/100 V or low impedance
  qsys-ad-s10t | AD-S10T | 12.6 x 12.4 x 20.5 | 10 in two-way, 70/100 V or low impedance
  qsys-ad-s6   | AD-S6   | 8.6 x 8.2 x 13     | 6.5 in two-way, low impedance
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix
  qsys-ad-s12   | AD-S12   | 14.3 x 14 x 24 | 12 in two-way loudspeaker
  qsys-ad-s282h | AD-S282H | 10.6 x 11 x 27 | Dual 8 in two-way loudspeaker with high output
    in SPK In: speaker nl4
    out SPK Link: speaker nl4
  qsys-ad-s-sat | AD-S.SAT | 4 x 4.3 x 5 | Small surface-mount satellite for a subwoofer system
    in SPK In: speaker
  qsys-nl-sb42 | NL-SB42 | 40 x 3.5 x 4 | Network sound bar powered over PoE+
    both LAN (PoE+): ethernet rj45

Audio / Loudspeakers / Surface Mount / Yamaha: speaker
  yamaha-vxs1ml | VXS1ML | 2.44 x 3.23 x 2.44  | Passive 1.5 in full-range loudspeaker
  yamaha-vxs3f  | VXS3F  | 7.24 x 3.7 x 5.12   | Compact loudspeaker, 75 x 80 degrees
  yamaha-vxs5   | VXS5   | 6.93 x 6.42 x 11.02 | Two-way loudspeaker, 60 x 60 degrees
    in SPK In: speaker phoenix
    out SPK Link: speaker phoenix
`);
