/*
 * Builds the control part of the catalogue, covering keypads, network adapters, control processors
 * and touch panels, by passing one text table to `readProducts` at module load. The headings use
 * three folders under `Control`, and a maker gets a new heading in each folder it appears in. The
 * role after the colon goes with the kind of device: `button-panel` for keypads, `touchpanel` for
 * panels and `control` for the rest. The catalogue test lists these folder names literally, so
 * renaming one here means changing it there too.
 */
import { readProducts } from "./productRows";

/**
 * Levels in a heading are parted by a slash with spaces around it, which lets `I/O Controllers`
 * hold a bare slash. The place of a row decides its ports: four Crestron panels from
 * crestron-ts-1070 to crestron-tsw-770 stand above one `LAN (PoE+)` line, so a row put after that
 * line would belong to the next list, the `USB-C` of the TST-1080. Wired and Wi-Fi iTach models
 * differ only by the `LAN` line, as ports list jacks and not radio links. The text is a template
 * literal, so a backtick would end it and a dollar sign before a brace would start an expression.
 */
export const controlDevices = readProducts(`
Control / I/O Controllers / AMX: button-panel
  amx-mkp-106 | Massio MKP-106 | 2.9 x 1.5 x 4.7 | Six-button wall keypad on Ethernet
  amx-mkp-108 | Massio MKP-108 | 2.9 x 1.5 x 4.7 | Eight-button wall keypad on Ethernet
    both LAN (PoE): ethernet rj45

Control / I/O Controllers / Crestron: button-panel
  crestron-c2n-cbd-p | C2N-CBD-P | 1.75 x 1.8 x 4.1 | Wall keypad on Cresnet
    both Cresnet: cresnet phoenix

Control / I/O Controllers / Global Caché: control
  global-cache-itach-ip2cc | iTach IP2CC | 3.1 x 2.4 x 0.9 | Network adapter with 3 relays
    both Relay {1-3}: relay phoenix
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel
  global-cache-itach-ip2ir | iTach IP2IR | 3.1 x 2.4 x 0.9 | Network adapter with 3 infrared outputs
    out IR Out {1-3}: ir 3-5mm
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel
  global-cache-itach-ip2sl | iTach IP2SL | 3.1 x 2.4 x 0.9 | Network adapter with one serial port
    both RS-232: rs232 dsub-9
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel
  global-cache-itach-wf2cc | iTach WF2CC | 3.1 x 2.4 x 0.9 | Wi-Fi adapter with 3 relays
    both Relay {1-3}: relay phoenix
    in DC Power In: power dc-barrel
  global-cache-itach-wf2ir | iTach WF2IR | 3.1 x 2.4 x 0.9 | Wi-Fi adapter with 3 infrared outputs
    out IR Out {1-3}: ir 3-5mm
    in DC Power In: power dc-barrel
  global-cache-itach-wf2sl | iTach WF2SL | 3.1 x 2.4 x 0.9 | Wi-Fi adapter with one serial port
    both RS-232: rs232 dsub-9
    in DC Power In: power dc-barrel

Control / I/O Controllers / Q-SYS: control
  qsys-qio-gp8x8 | QIO-GP8x8 | ½ RU, 8.6 x 5.1 | Network expander with 8 control inputs and 8 outputs
    in GPIO In {1-8}: gpio phoenix
    out GPIO Out {1-8}: gpio phoenix
    both LAN (PoE): ethernet rj45
    both LAN Thru: ethernet rj45
    in 24V DC In: power phoenix
    out 24V DC Out: power phoenix
  qsys-qio-s4 | QIO-S4 | ½ RU, 8.6 x 5.1 | Network expander with 4 serial ports
    both COM {1-4}: rs232 phoenix
    both LAN (PoE): ethernet rj45
    both LAN Thru: ethernet rj45
    in 24V DC In: power phoenix
    out 24V DC Out: power phoenix

Control / Processors / AMX: control
  amx-nx-2200 | NX-2200 | 1 RU, 19 x 9.1 | NetLinx controller with 4 serial ports
    both Serial {1-4}: rs232 phoenix
    out IR/Serial {1-4}: ir phoenix
    both I/O {1-4}: gpio phoenix
    both Relay {1-4}: relay phoenix
    both LAN: ethernet rj45
    both ICSLan: ethernet rj45
    in DC Power In: power phoenix
  amx-nx-3200 | NX-3200 | 1 RU, 19 x 9.1 | NetLinx controller with 8 serial ports
    both Serial {1-8}: rs232 phoenix
    out IR/Serial {1-8}: ir phoenix
    both I/O {1-8}: gpio phoenix
    both Relay {1-8}: relay phoenix
    both LAN: ethernet rj45
    both ICSLan: ethernet rj45
    in DC Power In: power phoenix
  amx-nx-1200 | NX-1200 | 8.7 x 5.1 x 1.7 | NetLinx controller with 2 serial ports
    both Serial {1-2}: rs232 phoenix
    out IR/Serial {1-2}: ir phoenix
    both I/O {1-4}: gpio phoenix
    both LAN: ethernet rj45
    in DC Power In: power phoenix

Control / Processors / Crestron: control
  crestron-cp4 | CP4 | 1 RU, 19 x 7 | 4-Series control processor
    both USB: usb usb-a
    both Computer: usb
    both COM {1-3}: rs232 phoenix
    out IR/Serial {1-8}: ir phoenix
    both I/O {1-8}: gpio phoenix
    both Relay {1-8}: relay phoenix
    both Cresnet: cresnet phoenix
    both LAN: ethernet rj45
    in 24 VDC In: power dc-barrel
  crestron-cp4n | CP4N | 1 RU, 19 x 7 | 4-Series control processor with a separate control subnet
    both USB: usb usb-a
    both Computer: usb
    both COM {1-3}: rs232 phoenix
    out IR/Serial {1-8}: ir phoenix
    both I/O {1-8}: gpio phoenix
    both Relay {1-8}: relay phoenix
    both Cresnet: cresnet phoenix
    both LAN: ethernet rj45
    both Control Subnet: ethernet rj45
    in 24 VDC In: power dc-barrel
  crestron-pro4 | PRO4 | 2 RU, 19 x 9.7 | 4-Series control processor with three control card slots
    both USB: usb usb-a
    both Computer: usb
    both COM {1-6}: rs232 phoenix
    out IR/Serial {1-8}: ir phoenix
    both I/O {1-8}: gpio phoenix
    both Relay {1-8}: relay phoenix
    both Cresnet: cresnet phoenix
    both LAN: ethernet rj45
    both Control Subnet (PoE): ethernet rj45
    in AC Power In: power iec-c14
  crestron-mc4 | MC4 | 7.2 x 5 x 1.3 | Compact 4-Series control processor with wireless gateway
    both COM {1-2}: rs232 phoenix
    out IR/Serial {1-2}: ir phoenix
    both I/O {1-2}: gpio phoenix
    both Relay {1-2}: relay phoenix
    both Cresnet: cresnet phoenix
    both LAN (PoE+): ethernet rj45
    in 24 VDC In: power dc-barrel
  crestron-rmc4 | RMC4 | 7.2 x 5 x 1.3 | Compact 4-Series control processor for one room
    both COM {1-2}: rs232 phoenix
    out IR/Serial {1-2}: ir phoenix
    both I/O {1-2}: gpio phoenix
    both Relay {1-2}: relay phoenix
    both LAN (PoE): ethernet rj45
    in 24 VDC In: power dc-barrel

Control / Processors / Extron: control
  extron-ipcp-pro-350-xi | IPCP Pro 350 xi | ½ RU, 8.75 x 9.5 | Control processor with 3 serial ports and 4 relays
    both COM {1-3}: rs232 phoenix
    out IR/Serial {1-2}: ir phoenix
    both I/O {1-4}: gpio phoenix
    both Relay {1-4}: relay phoenix
    both LAN: ethernet rj45
    in DC Power In: power phoenix
  extron-ipcp-pro-550-xi | IPCP Pro 550 xi | 1 RU, 19 x 9.5 | Control processor with 8 serial ports and 8 relays
    both COM {1-8}: rs232 phoenix
    out IR/Serial {1-8}: ir phoenix
    both I/O {1-4}: gpio phoenix
    both Relay {1-8}: relay phoenix
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
    out SWP {1-4}: power phoenix
  extron-ipcp-pro-250-xi | IPCP Pro 250 xi | ½ RU, 8.75 x 6 | Control processor with 2 serial ports
    both COM {1-2}: rs232 phoenix
    out IR/Serial: ir phoenix
    both Digital I/O {1-4}: gpio phoenix
    both Relay {1-2}: relay phoenix
    both LAN: ethernet rj45
    in DC Power In: power phoenix

Control / Touch Panels / Aurora Multimedia: touchpanel
  aurora-rxt-4dv | RXT-4DV | 4.16 x 0.77 x 2.59 | 4 in wall mount touch panel
  aurora-rxt-6dv | RXT-6DV | 6.24 x 0.77 x 3.88 | 6 in wall mount touch panel
    both LAN (PoE): ethernet rj45

Control / Touch Panels / Crestron: touchpanel
  crestron-ts-1070  | TS-1070  | 10.5 x 0.77 x 6.54 | 10.1 in tabletop touch panel
  crestron-ts-770   | TS-770   | 7.28 x 0.77 x 4.53 | 7 in tabletop touch panel
  crestron-tsw-1070 | TSW-1070 | 10.5 x 0.77 x 6.54 | 10.1 in wall mount touch panel
  crestron-tsw-770  | TSW-770  | 7.28 x 0.77 x 4.53 | 7 in wall mount touch panel
    both LAN (PoE+): ethernet rj45
  crestron-tst-1080 | TST-1080 | 10.5 x 0.77 x 6.54 | 10.1 in wireless touch panel
    both USB-C: usb usb-c
  crestron-tsw-570 | TSW-570 | 5.6 x 0.77 x 3.4 | 5 in wall mount touch panel
    both LAN (PoE): ethernet rj45

Control / Touch Panels / Extron: touchpanel
  extron-tlp-pro-1025t | TLP Pro 1025T | 10.4 x 2.9 x 7  | 10 in tabletop touch panel
  extron-tlp-pro-525m  | TLP Pro 525M  | 5.7 x 1.5 x 3.9 | 5 in wall mount touch panel
  extron-tlp-pro-725m  | TLP Pro 725M  | 7.5 x 1.5 x 4.9 | 7 in wall mount touch panel
    both LAN (PoE): ethernet rj45

Control / Touch Panels / Logitech: touchpanel
  logitech-tap-ip | Tap IP | 9.53 x 7.26 x 3.07 | 10.1 in touch controller for meeting rooms
    both LAN (PoE): ethernet rj45

Control / Touch Panels / Q-SYS: touchpanel
  qsys-tsc-101-g3 | TSC-101-G3 | 9.97 x 1.54 x 6.24 | 10.1 in touch panel
  qsys-tsc-55-g3  | TSC-55-G3  | 5.9 x 1 x 3.4    | 5.5 in touch panel
  qsys-tsc-70-g3  | TSC-70-G3  | 7.28 x 1.54 x 4.53 | 7 in touch panel
    both LAN (PoE): ethernet rj45
`);
