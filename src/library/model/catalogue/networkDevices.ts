/*
 * Declares the network gear catalogue, covering switches, routers and wireless access points, as
 * one text block that readProducts converts while the module loads. Each heading ends in a kind,
 * "network", "router" or "access-point", and the products beneath it belong to that kind. A maker
 * with several kinds therefore gets several headings, as Cisco and Ubiquiti do, and a new product
 * has to go under the heading matching both its maker and its kind. Nothing else is computed here,
 * so a change to the catalogue is a change to the text, whose line order and indentation carry the
 * structure.
 */
import { readProducts } from "./productRows";

/**
 * Port numbers usually run on across connector types: M4350-24X8F8V uses 10G {1-24}, SFP+ {25-32}
 * and SFP28 {33-40}, so 24 + 8 + 8 = 40 ports without overlap. ICX 7150-24P instead restarts at 1
 * for Uplink and SFP+, where the label keeps them apart. PoE class is written in the label before
 * the colon, so ports differing only in PoE need separate lines. Ids spell "+" as "p" or "plus",
 * which keeps PoE+ (poe-p) and PoE++ (poe-pp) models distinct. Products without port lines, such
 * as ubiquiti-u6-lite above ubiquiti-u6-plus, depend on their position, so insert nothing between
 * them.
 */
export const networkDevices = readProducts(`
Video / AVoIP / Cisco: network
  cisco-c9200l-24p-4g | C9200L-24P-4G | 1 RU, 19 x 11.3 | Catalyst switch with 24 Gigabit PoE+ ports and four SFP slots
    both Port {1-24} (PoE+): ethernet rj45
    both SFP {25-28}: ethernet sfp
    both Mgmt: ethernet rj45
    both USB Console: usb usb-mini-b
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec
  cisco-c9200l-24p-4x | C9200L-24P-4X | 1 RU, 19 x 11.3 | Catalyst switch with 24 Gigabit PoE+ ports and four SFP+ slots
    both Port {1-24} (PoE+): ethernet rj45
    both SFP+ {25-28}: ethernet sfp-plus
    both Mgmt: ethernet rj45
    both USB Console: usb usb-mini-b
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec
  cisco-c9200l-48p-4g | C9200L-48P-4G | 1 RU, 19 x 11.3 | Catalyst switch with 48 Gigabit PoE+ ports and four SFP slots
    both Port {1-48} (PoE+): ethernet rj45
    both SFP {49-52}: ethernet sfp
    both Mgmt: ethernet rj45
    both USB Console: usb usb-mini-b
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec
  cisco-c9200l-48p-4x | C9200L-48P-4X | 1 RU, 19 x 11.3 | Catalyst switch with 48 Gigabit PoE+ ports and four SFP+ slots
    both Port {1-48} (PoE+): ethernet rj45
    both SFP+ {49-52}: ethernet sfp-plus
    both Mgmt: ethernet rj45
    both USB Console: usb usb-mini-b
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec
  cisco-cbs350-24p-4g | CBS350-24P-4G | 1 RU, 19 x 11.8 | 24-port Gigabit PoE+ switch with four SFP slots
    both Port {1-24} (PoE+): ethernet rj45
    both SFP {25-28}: ethernet sfp
    both USB Console: usb usb-mini-b
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14
  cisco-cbs350-48p-4g | CBS350-48P-4G | 1 RU, 19 x 13.8 | 48-port Gigabit PoE+ switch with four SFP slots
    both Port {1-48} (PoE+): ethernet rj45
    both SFP {49-52}: ethernet sfp
    both USB Console: usb usb-mini-b
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14

Video / AVoIP / Cisco: access-point
  cisco-c9120axi | Catalyst 9120AXI | 8.5 x 8.5 x 1.7 | Wi-Fi 6 access point with 2.5G Ethernet
    both USB: usb usb-a
    both Console: rs232 rj45
    both LAN 2.5G (PoE+): ethernet rj45

Video / AVoIP / Cisco Meraki: access-point
  cisco-meraki-mr36 | MR36 | 9.84 x 4.72 x 1.42 | Wi-Fi 6 access point with Gigabit Ethernet
    both LAN (PoE): ethernet rj45
    in 12 VDC In: power dc-barrel
  cisco-meraki-mr46 | MR46 | 12.05 x 5.06 x 1.74 | Wi-Fi 6 access point with 2.5G Ethernet
    both LAN 2.5G (PoE+): ethernet rj45
    in 12 VDC In: power dc-barrel

Video / AVoIP / HPE Aruba: network
  aruba-2930f-24g-poe-p | 2930F 24G PoE+ 4SFP+ | 1 RU, 19 x 11.98 | 24-port Gigabit PoE+ switch with four SFP+ slots
    both Port {1-24} (PoE+): ethernet rj45
    both SFP+ {25-28}: ethernet sfp-plus
    both USB Console: usb usb-micro-b
    both Console: rs232 rj45
    in AC Power In: power iec-c14

Video / AVoIP / HPE Aruba: access-point
  aruba-instant-on-ap22 | Instant On AP22 | 6.3 x 6.3 x 1.46 | Wi-Fi 6 access point with Gigabit Ethernet
    both LAN (PoE): ethernet rj45
    in 12 VDC In: power dc-barrel
  aruba-ap-515 | AP-515 | 7.87 x 7.87 x 1.81 | Wi-Fi 6 access point with 2.5G and Gigabit ports
    both USB: usb usb-a
    both USB Console: usb usb-micro-b
    both E0 2.5G (PoE+): ethernet rj45
    both E1: ethernet rj45
    in 12 VDC In: power dc-barrel

Video / AVoIP / MikroTik: router
  mikrotik-rb5009ug-s-in | RB5009UG+S+IN | 8.66 x 4.92 x 0.87 | Router with seven Gigabit ports, one 2.5G port and an SFP+ slot
    both USB: usb usb3-a
    both 2.5G 1: ethernet rj45
    both Port {2-8}: ethernet rj45
    both SFP+: ethernet sfp-plus
    in DC Power In 1: power dc-barrel
    in DC Power In 2: power phoenix

Video / AVoIP / Netgear: network
  netgear-m4250-10g2f-poe-p | M4250-10G2F-PoE+ | 1 RU, 19 x 10 | Gigabit AV switch, 8 ports with PoE+ (125 W), 2 SFP slots
    both Port {1-8} (PoE+): ethernet rj45
    both Port {9-10}: ethernet rj45
    both SFP {11-12}: ethernet sfp
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14
  netgear-m4250-10g2xf-poe-p | M4250-10G2XF-PoE+ | 1 RU, 19 x 10 | Gigabit AV switch, 8 ports with PoE+ (240 W), 2 SFP+ slots
    both Port {1-8} (PoE+): ethernet rj45
    both Port {9-10}: ethernet rj45
    both SFP+ {11-12}: ethernet sfp-plus
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14
  netgear-m4250-10g2xf-poe-pp | M4250-10G2XF-PoE++ | 1 RU, 19 x 10 | Gigabit AV switch, 8 ports with PoE++ (720 W), 2 SFP+ slots
    both Port {1-8} (PoE++ 90W): ethernet rj45
    both Port {9-10}: ethernet rj45
    both SFP+ {11-12}: ethernet sfp-plus
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14
  netgear-m4250-12m2xf | M4250-12M2XF | 1 RU, 19 x 10 | 2.5G AV switch with 12 ports and 2 SFP+ slots
    both 2.5G {1-12}: ethernet rj45
    both SFP+ {13-14}: ethernet sfp-plus
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14
  netgear-m4250-16xf | M4250-16XF | 1 RU, 19 x 10 | AV aggregation switch with 16 SFP+ slots
    both SFP+ {1-16}: ethernet sfp-plus
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14
  netgear-m4250-26g4f-poe-p | M4250-26G4F-PoE+ | 1 RU, 19 x 10 | Gigabit AV switch, 24 ports with PoE+ (300 W), 4 SFP slots
    both Port {1-24} (PoE+): ethernet rj45
    both Port {25-26}: ethernet rj45
    both SFP {27-30}: ethernet sfp
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14
  netgear-m4250-26g4f-poe-pp | M4250-26G4F-PoE++ | 1 RU, 19 x 16 | Gigabit AV switch, 24 ports with PoE++ (1440 W), 4 SFP slots
    both Port {1-24} (PoE++ 90W): ethernet rj45
    both Port {25-26}: ethernet rj45
    both SFP {27-30}: ethernet sfp
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4250-26g4xf-poe-p | M4250-26G4XF-PoE+ | 1 RU, 19 x 10 | Gigabit AV switch, 24 ports with PoE+ (480 W), 4 SFP+ slots
    both Port {1-24} (PoE+): ethernet rj45
    both Port {25-26}: ethernet rj45
    both SFP+ {27-30}: ethernet sfp-plus
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14
  netgear-m4250-40g8f-poe-p | M4250-40G8F-PoE+ | 1 RU, 19 x 10 | Gigabit AV switch, 40 ports with PoE+ (480 W), 8 SFP slots
    both Port {1-40} (PoE+): ethernet rj45
    both SFP {41-48}: ethernet sfp
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14
  netgear-m4250-40g8xf-poe-p | M4250-40G8XF-PoE+ | 1 RU, 19 x 12 | Gigabit AV switch, 40 ports with PoE+ (960 W), 8 SFP+ slots
    both Port {1-40} (PoE+): ethernet rj45
    both SFP+ {41-48}: ethernet sfp-plus
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14
  netgear-m4250-40g8xf-poe-pp | M4250-40G8XF-PoE++ | 1 RU, 19 x 16 | Gigabit AV switch, 40 ports with PoE++ (2880 W), 8 SFP+ slots
    both Port {1-40} (PoE++ 90W): ethernet rj45
    both SFP+ {41-48}: ethernet sfp-plus
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-3}: power iec-c14
  netgear-m4350-8x8f | M4350-8X8F | ½ RU, 8.3 x 16 | Half-width 10G AV switch with 8 copper ports and 8 SFP+ slots
    both 10G {1-8}: ethernet rj45
    both SFP+ {9-16}: ethernet sfp-plus
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14
  netgear-m4350-12x12f | M4350-12X12F | ½ RU, 8.3 x 16 | Half-width 10G AV switch with 12 copper ports and 12 SFP+ slots
    both 10G {1-12}: ethernet rj45
    both SFP+ {13-24}: ethernet sfp-plus
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14
  netgear-m4350-16c | M4350-16C | 1 RU, 19 x 16 | AV core switch with sixteen 100G slots
    both QSFP28 {1-16}: ethernet qsfp28
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-16v4c | M4350-16V4C | 1 RU, 19 x 16 | AV core switch with sixteen 25G and four 100G slots
    both SFP28 {1-16}: ethernet sfp28
    both QSFP28 {17-20}: ethernet qsfp28
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-8m2v | M4350-8M2V | 1 RU, 19 x 16 | 2.5G AV switch with 8 PoE++ ports and two 25G slots
    both 2.5G {1-8} (PoE++ 90W): ethernet rj45
    both SFP28 {9-10}: ethernet sfp28
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-16m4v | M4350-16M4V | 1 RU, 19 x 16 | 2.5G AV switch with 16 PoE++ ports and four 25G slots
    both 2.5G {1-16} (PoE++ 90W): ethernet rj45
    both SFP28 {17-20}: ethernet sfp28
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-24m4x4v | M4350-24M4X4V | 1 RU, 19 x 16 | 2.5G AV switch with 24 ports, four 10G ports and four 25G slots
    both 2.5G {1-24} (PoE++ 90W): ethernet rj45
    both 10G {25-28} (PoE++ 90W): ethernet rj45
    both SFP28 {29-32}: ethernet sfp28
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-44m4x4v | M4350-44M4X4V | 1 RU, 19 x 16 | 2.5G AV switch with 44 ports, four 10G ports and four 25G slots
    both 2.5G {1-44} (PoE++ 90W): ethernet rj45
    both 10G {45-48} (PoE++ 90W): ethernet rj45
    both SFP28 {49-52}: ethernet sfp28
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-24f4v | M4350-24F4V | 1 RU, 19 x 16 | Fiber AV switch with 24 SFP+ slots and four 25G slots
    both SFP+ {1-24}: ethernet sfp-plus
    both SFP28 {25-28}: ethernet sfp28
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-24f4x | M4350-24F4X | 1 RU, 19 x 16 | Fiber AV switch with 24 SFP+ slots and four 10G copper ports
    both SFP+ {1-24}: ethernet sfp-plus
    both 10G {25-28}: ethernet rj45
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-32f8v | M4350-32F8V | 1 RU, 19 x 16 | Fiber AV switch with 32 SFP+ slots and eight 25G slots
    both SFP+ {1-32}: ethernet sfp-plus
    both SFP28 {33-40}: ethernet sfp28
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-40f4c | M4350-40F4C | 1 RU, 19 x 16 | Fiber AV switch with 40 SFP+ slots and four 100G slots
    both SFP+ {1-40}: ethernet sfp-plus
    both QSFP28 {41-44}: ethernet qsfp28
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-24g4xf | M4350-24G4XF | 1 RU, 19 x 16 | Gigabit AV switch with 24 PoE+ ports and 4 SFP+ slots
    both Port {1-24} (PoE+): ethernet rj45
    both SFP+ {25-28}: ethernet sfp-plus
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-48g4xf | M4350-48G4XF | 1 RU, 19 x 16 | Gigabit AV switch with 48 PoE+ ports and 4 SFP+ slots
    both Port {1-48} (PoE+): ethernet rj45
    both SFP+ {49-52}: ethernet sfp-plus
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-24x4v | M4350-24X4V | 1 RU, 19 x 16 | 10G AV switch with 24 PoE+ ports and four 25G slots
    both 10G {1-24} (PoE+): ethernet rj45
    both SFP28 {25-28}: ethernet sfp28
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-24x8f8v | M4350-24X8F8V | 1 RU, 19 x 16 | 10G AV switch with 24 PoE+ ports, 8 SFP+ and eight 25G slots
    both 10G {1-24} (PoE+): ethernet rj45
    both SFP+ {25-32}: ethernet sfp-plus
    both SFP28 {33-40}: ethernet sfp28
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-36x4v | M4350-36X4V | 1 RU, 19 x 16 | 10G AV switch with 36 PoE++ ports and four 25G slots
    both 10G {1-36} (PoE++ 90W): ethernet rj45
    both SFP28 {37-40}: ethernet sfp28
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  netgear-m4350-40x4c | M4350-40X4C | 1 RU, 19 x 16 | 10G AV switch with 40 PoE++ ports and four 100G slots
    both 10G {1-40} (PoE++ 90W): ethernet rj45
    both QSFP28 {41-44}: ethernet qsfp28
    both OOB: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14

Video / AVoIP / Ruckus: network
  ruckus-icx-7150-24p | ICX 7150-24P | 1 RU, 19 x 12 | 24-port Gigabit PoE+ switch with four SFP+ slots
    both Port {1-24} (PoE+): ethernet rj45
    both Uplink {1-2}: ethernet rj45
    both SFP+ {1-4}: ethernet sfp-plus
    both Mgmt: ethernet rj45
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14

Video / AVoIP / Ruckus: access-point
  ruckus-r550 | R550 | 7.1 x 5.9 x 1.6 | Wi-Fi 6 access point with two Gigabit ports
    both USB: usb usb-a
    both LAN 1 (PoE+): ethernet rj45
    both LAN 2: ethernet rj45
    in 12 VDC In: power dc-barrel
  ruckus-r650 | R650 | 7.9 x 7.7 x 2 | Wi-Fi 6 access point with 2.5G and Gigabit ports
    both USB: usb usb-a
    both LAN 2.5G (PoE+): ethernet rj45
    both LAN 1G: ethernet rj45
    in 48 VDC In: power dc-barrel

Video / AVoIP / TP-Link: network
  tp-link-sg3428xmpp | SG3428XMPP | 1 RU, 19 x 13 | 24-port Gigabit PoE switch with four 10G slots
    both Port {1-8} (PoE++ 90W): ethernet rj45
    both Port {9-24} (PoE+): ethernet rj45
    both SFP+ {25-28}: ethernet sfp-plus
    both USB Console: usb usb-micro-b
    both Console: rs232 rj45
    in AC Power In: power iec-c14
  tp-link-sg5428x | SG5428X | 1 RU, 19 x 7.1 | Fanless 24-port Gigabit switch with four 10G slots
    both Port {1-24}: ethernet rj45
    both SFP+ {25-28}: ethernet sfp-plus
    both USB-C Console: usb usb-c
    both USB: usb usb-a
    both Console: rs232 rj45
    in AC Power In: power iec-c14
  tp-link-sg6428x | SG6428X | 1 RU, 19 x 15 | Stackable 24-port Gigabit switch with two power supplies
    both Port {1-24}: ethernet rj45
    both SFP+ {25-28}: ethernet sfp-plus
    both USB-C Console: usb usb-c
    both USB {1-2}: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  tp-link-sg6428xhp | SG6428XHP | 1 RU, 19 x 16.5 | Stackable 24-port PoE+ switch with two power supply bays
    both Port {1-24} (PoE+): ethernet rj45
    both SFP+ {25-28}: ethernet sfp-plus
    both Mgmt: ethernet rj45
    both USB-C Console: usb usb-c
    both USB {1-2}: usb usb-a
    both Console: rs232 rj45
    in AC Power In {1-2}: power iec-c14
  tp-link-sg2210p | SG2210P | 8.23 x 4.96 x 1.02 | Desktop 8-port Gigabit PoE+ switch with two SFP slots
    both Port {1-8} (PoE+): ethernet rj45
    both SFP {9-10}: ethernet sfp
    in 53.5 VDC In: power dc-barrel

Video / AVoIP / TP-Link: router
  tp-link-er605 | ER605 | 6.22 x 3.98 x 0.98 | Desktop VPN router with five Gigabit ports
    both USB: usb usb-a
    both WAN 1: ethernet rj45
    both WAN/LAN {2-4}: ethernet rj45
    both LAN 5: ethernet rj45
    in DC Power In: power dc-barrel
  tp-link-er7206 | ER7206 | 8.9 x 5.16 x 1.38 | Desktop VPN router with SFP and five Gigabit copper ports
    both SFP WAN 1: ethernet sfp
    both WAN 2: ethernet rj45
    both WAN/LAN {3-4}: ethernet rj45
    both LAN {5-6}: ethernet rj45
    in 12 VDC In: power dc-barrel

Video / AVoIP / TP-Link: access-point
  tp-link-eap650 | EAP650 | 6.3 x 6.3 x 1.32 | Wi-Fi 6 ceiling access point
    both LAN (PoE+): ethernet rj45
    in 12 VDC In: power dc-barrel

Video / AVoIP / Ubiquiti: network
  ubiquiti-usw-pro-24-poe | USW-Pro-24-PoE | 1 RU, 19 x 11.24 | 24-port Gigabit PoE switch with two 10G slots
    both Port {1-16} (PoE+): ethernet rj45
    both Port {17-24} (PoE++): ethernet rj45
    both SFP+ {25-26}: ethernet sfp-plus
    in AC Power In: power iec-c14
    in RPS DC In: power
  ubiquiti-usw-pro-48-poe | USW-Pro-48-PoE | 1 RU, 19 x 15.73 | 48-port Gigabit PoE switch with four 10G slots
    both Port {1-40} (PoE+): ethernet rj45
    both Port {41-48} (PoE++): ethernet rj45
    both SFP+ {49-52}: ethernet sfp-plus
    in AC Power In: power iec-c14
    in RPS DC In: power
  ubiquiti-usw-24-poe | USW-24-PoE | 1 RU, 19 x 7.87 | 24-port Gigabit switch, 16 ports with PoE+
    both Port {1-16} (PoE+): ethernet rj45
    both Port {17-24}: ethernet rj45
    both SFP {25-26}: ethernet sfp
    in AC Power In: power iec-c14
  ubiquiti-usw-aggregation | USW-Aggregation | 1 RU, 19 x 7.87 | Aggregation switch with eight 10G slots
    both SFP+ {1-8}: ethernet sfp-plus
    in AC Power In: power iec-c14
    in RPS DC In: power
  ubiquiti-usw-pro-24 | USW-Pro-24 | 1 RU, 19 x 11.24 | 24-port Gigabit switch with two 10G slots
    both Port {1-24}: ethernet rj45
    both SFP+ {25-26}: ethernet sfp-plus
    in AC Power In: power iec-c14
    in RPS DC In: power
  ubiquiti-usw-24 | USW-24 | 1 RU, 19 x 7.87 | 24-port Gigabit switch with two SFP slots
    both Port {1-24}: ethernet rj45
    both SFP {25-26}: ethernet sfp
    in AC Power In: power iec-c14
  ubiquiti-usw-48 | USW-48 | 1 RU, 19 x 7.87 | 48-port Gigabit switch with four SFP slots
    both Port {1-48}: ethernet rj45
    both SFP {49-52}: ethernet sfp
    in AC Power In: power iec-c14
  ubiquiti-usw-flex | USW-Flex | 4.82 x 4.22 x 1.1 | 5-port Gigabit switch for indoors and outdoors, powered over PoE
    both Port 1 (PoE++): ethernet rj45
    both Port {2-5} (PoE): ethernet rj45
  ubiquiti-usw-pro-max-24-poe | USW-Pro-Max-24-PoE | 1 RU, 19 x 11.24 | 24-port PoE switch, eight ports with 2.5G, two 10G slots
    both Port {1-8} (PoE+): ethernet rj45
    both Port {9-16} (PoE++): ethernet rj45
    both 2.5G {17-24} (PoE++): ethernet rj45
    both SFP+ {25-26}: ethernet sfp-plus
    in AC Power In: power iec-c14
    in RPS DC In: power
  ubiquiti-usw-lite-8-poe | USW-Lite-8-PoE | 6.44 x 3.92 x 1.25 | Desktop 8-port Gigabit switch, four ports with PoE+
    both Port {1-4} (PoE+): ethernet rj45
    both Port {5-8}: ethernet rj45
    in 54 VDC In: power dc-barrel
  ubiquiti-usw-lite-16-poe | USW-Lite-16-PoE | 7.56 x 7.28 x 1.72 | Desktop 16-port Gigabit switch, eight ports with PoE+
    both Port {1-8} (PoE+): ethernet rj45
    both Port {9-16}: ethernet rj45
    in AC Power In: power iec-c14
  ubiquiti-usw-flex-mini | USW-Flex-Mini | 4.22 x 2.76 x 0.83 | Desktop 5-port Gigabit switch, powered over PoE or USB-C
    both Port 1 (PoE): ethernet rj45
    both Port {2-5}: ethernet rj45
    in USB-C Power In: power usb-c

Video / AVoIP / Ubiquiti: router
  ubiquiti-udm-pro | UDM-Pro | 1 RU, 19 x 11.24 | Router with eight-port switch and two 10G slots
    both LAN {1-8}: ethernet rj45
    both WAN 9: ethernet rj45
    both SFP+ WAN 10: ethernet sfp-plus
    both SFP+ LAN 11: ethernet sfp-plus
    in AC Power In: power iec-c14
    in RPS DC In: power
  ubiquiti-udm-se | UDM-SE | 1 RU, 19 x 11.24 | Router with eight-port PoE switch and two 10G slots
    both LAN {1-6} (PoE): ethernet rj45
    both LAN {7-8} (PoE+): ethernet rj45
    both WAN 9 2.5G: ethernet rj45
    both SFP+ WAN 10: ethernet sfp-plus
    both SFP+ LAN 11: ethernet sfp-plus
    in AC Power In: power iec-c14
    in RPS DC In: power
  ubiquiti-ucg-ultra | UCG-Ultra | 5.58 x 5.02 x 1.18 | Compact router with 2.5G WAN and four LAN ports
    both LAN {1-4}: ethernet rj45
    both WAN 2.5G: ethernet rj45
    in USB-C Power In: power usb-c

Video / AVoIP / Ubiquiti: access-point
  ubiquiti-u6-lite | U6-Lite | 6.3 x 6.3 x 1.29 | Wi-Fi 6 ceiling access point
  ubiquiti-u6-plus | U6+     | 6.3 x 6.3 x 1.3  | Wi-Fi 6 ceiling access point
    both LAN (PoE): ethernet rj45
  ubiquiti-u6-pro | U6-Pro | 7.76 x 7.76 x 1.38 | Wi-Fi 6 ceiling access point with four 5 GHz streams
  ubiquiti-u6-lr  | U6-LR  | 8.66 x 8.66 x 1.89 | Wi-Fi 6 ceiling access point with long range
    both LAN (PoE+): ethernet rj45
  ubiquiti-u7-pro        | U7-Pro        | 8.11 x 8.11 x 1.81 | Wi-Fi 7 ceiling access point with 2.5G Ethernet
  ubiquiti-u6-enterprise | U6-Enterprise | 8.66 x 8.66 x 1.89 | Wi-Fi 6E ceiling access point with 2.5G Ethernet
    both LAN 2.5G (PoE+): ethernet rj45
`);
