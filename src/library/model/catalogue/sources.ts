/*
 * Builds the list of computers and players that feed a system, every one with the role source,
 * from one text that readProducts parses on import. The last part of a heading's path becomes the
 * manufacturer and the start of the product name, so "Sources / Computers / Apple" with model "Mac
 * mini (2024)" yields "Apple Mac mini (2024)". Apple has two headings because the whole path is
 * the category, and computers and players differ in it. Each device here is followed by its own
 * jacks, so no two share a panel; the jacks become ports when a product's ports are first read.
 */
import { readProducts } from "./productRows";

/**
 * A line containing " | " is taken as a device, any other below the heading as a jack, so a device
 * line put amid a jack list would take over the jacks after it. Ranges include both ends: the 2024
 * Mac mini gets nine ports, two from "USB-C Front {1-2}", three from "Thunderbolt {1-3}" and four
 * single ones. A comma list keeps its written order, so "{FL,FR,C,SW,SL,SR,SBL,SBR}" makes eight
 * ports from FL to SBR. "1 RU, 19 x 12" leaves out the height, which is computed from the units.
 * The text is a template literal, so a backtick or a dollar sign before a brace would need
 * escaping.
 */
export const sources = readProducts(`
Sources / Computers / Apple: source
  apple-mac-mini-2024 | Mac mini (2024) | 5 x 5 x 2 | Small desktop computer with five USB-C ports and HDMI
    out Headphone: analog-audio 3-5mm
    out HDMI Out: hdmi hdmi
    both USB-C Front {1-2}: usb usb-c
    both Thunderbolt {1-3}: usb usb-c
    both LAN: ethernet rj45
    in AC Power In: power iec-c8
  apple-mac-mini-2023 | Mac mini (M2, 2023) | 7.75 x 7.75 x 1.41 | Small desktop computer with HDMI and two Thunderbolt ports
    out Headphone: analog-audio 3-5mm
    out HDMI Out: hdmi hdmi
    both Thunderbolt {1-2}: usb usb-c
    both USB-A {1-2}: usb usb3-a
    both LAN: ethernet rj45
    in AC Power In: power iec-c8
  apple-mac-studio-2023 | Mac Studio (M2 Max, 2023) | 7.7 x 7.7 x 3.7 | Desktop workstation with 10G Ethernet and HDMI
    out Headphone: analog-audio 3-5mm
    out HDMI Out: hdmi hdmi
    both USB-C Front {1-2}: usb usb-c
    both Thunderbolt {1-4}: usb usb-c
    both USB-A {1-2}: usb usb3-a
    both LAN 10G: ethernet rj45
    in AC Power In: power iec-c14
  apple-macbook-pro-14 | MacBook Pro 14-inch (M3 Pro) | 12.31 x 8.71 x 0.61 | Laptop with HDMI and three Thunderbolt ports
    out Headphone: analog-audio 3-5mm
    out HDMI Out: hdmi hdmi
    both Thunderbolt {1-3}: usb usb-c
    in MagSafe 3: power
  apple-macbook-air-13 | MacBook Air 13-inch (M3) | 11.97 x 8.46 x 0.44 | Laptop with two Thunderbolt ports
    out Headphone: analog-audio 3-5mm
    both Thunderbolt {1-2}: usb usb-c
    in MagSafe 3: power

Sources / Computers / ASUS: source
  asus-nuc-14-pro | NUC 14 Pro (tall) | 4.61 x 4.41 x 2.13 | Mini computer with two HDMI and two Thunderbolt ports
    out HDMI {1-2}: hdmi hdmi
    both USB-A Front {1-2}: usb usb3-a
    both USB-C Front: usb usb-c
    both Thunderbolt {1-2}: usb usb-c
    both USB 3 Rear: usb usb3-a
    both USB 2 Rear: usb usb-a
    both LAN 2.5G: ethernet rj45
    in DC Power In: power dc-barrel

Sources / Computers / Dell: source
  dell-optiplex-7010-micro | OptiPlex Micro (7010) | 1.42 x 7.01 x 7.17 | Micro desktop computer with HDMI and two DisplayPort outputs
    both Headset: analog-audio 3-5mm
    out DisplayPort {1-2}: displayport displayport
    out HDMI: hdmi hdmi
    both USB-C Front: usb usb-c
    both USB-A Front: usb usb3-a
    both USB-A Rear {1-4}: usb usb3-a
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel
  dell-optiplex-7060-micro | OptiPlex 7060 Micro | 1.42 x 7.01 x 7.17 | Micro desktop computer with two DisplayPort outputs
    both Headset: analog-audio 3-5mm
    out Line Out: analog-audio 3-5mm
    out DisplayPort {1-2}: displayport displayport
    both USB-C Front: usb usb-c
    both USB-A Front: usb usb3-a
    both USB-A Rear {1-4}: usb usb3-a
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel

Sources / Computers / Generic: source
  source-laptop-usbc | Laptop USB-C | 12.3 x 8.7 x 0.65 | Stand-in for a visitor's laptop with USB-C
    both USB-C {1-2}: usb usb-c
  generic-laptop-hdmi | Laptop HDMI | 12.3 x 8.7 x 0.65 | Stand-in for a visitor's laptop with HDMI
    out Headphone: analog-audio 3-5mm
    out HDMI Out: hdmi hdmi
    both USB-A: usb usb3-a
    both USB-C: usb usb-c

Sources / Computers / HP: source
  hp-elite-mini-800-g9 | Elite Mini 800 G9 | 6.97 x 6.89 x 1.34 | Mini desktop computer with HDMI and two DisplayPort outputs
    both Headset: analog-audio 3-5mm
    out DisplayPort {1-2}: displayport displayport
    out HDMI: hdmi hdmi
    both USB-C Front: usb usb-c
    both USB-A Front {1-2}: usb usb3-a
    both USB-A Rear {1-3}: usb usb3-a
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel

Sources / Computers / Intel: source
  intel-nuc-13-pro | NUC 13 Pro (tall) | 4.61 x 4.41 x 2.13 | Mini computer with two HDMI and two Thunderbolt ports
    both Headset: analog-audio 3-5mm
    out HDMI {1-2}: hdmi hdmi
    both USB-A Front {1-2}: usb usb3-a
    both Thunderbolt {1-2}: usb usb-c
    both USB 3 Rear: usb usb3-a
    both USB 2 Rear: usb usb-a
    both LAN 2.5G: ethernet rj45
    in DC Power In: power dc-barrel

Sources / Computers / Lenovo: source
  lenovo-thinkcentre-m70q-gen-3 | ThinkCentre M70q Gen 3 | 7.05 x 7.2 x 1.36 | Tiny desktop computer with HDMI and DisplayPort
    both Headset: analog-audio 3-5mm
    out DisplayPort: displayport displayport
    out HDMI: hdmi hdmi
    both USB-C Front: usb usb-c
    both USB-A Front: usb usb3-a
    both USB-A Rear {1-4}: usb usb-a
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel

Sources / Computers / Logitech: source
  logitech-roommate | RoomMate | 8.39 x 5.12 x 1.48 | Conference room appliance with two HDMI outputs
    in HDMI In: hdmi hdmi
    out HDMI Out {1-2}: hdmi hdmi
    both USB-C: usb usb-c
    both USB-A {1-3}: usb usb3-a
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel

Sources / Players / Apple: source
  source-apple-tv-4k | Apple TV 4K | 3.66 x 3.66 x 1.22 | Streaming player with HDMI and Gigabit Ethernet (2022, 128 GB)
    out HDMI Out: hdmi hdmi
    both LAN: ethernet rj45
    in AC Power In: power iec-c8

Sources / Players / Barco: source
  barco-clickshare-cx-30 | ClickShare CX-30 | 7.87 x 5.31 x 1.34 | Wireless conferencing and sharing base unit
    out HDMI Out: hdmi hdmi
    both USB-C: usb usb-c
    both USB-A {1-2}: usb usb3-a
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel
  barco-clickshare-cx-50 | ClickShare CX-50 | 7.87 x 7.95 x 1.54 | Wireless conferencing and sharing base unit with HDMI input
    out Audio Out: analog-audio 3-5mm
    in HDMI In: hdmi hdmi
    out HDMI Out: hdmi hdmi
    both USB-C: usb usb-c
    both USB-A {1-3}: usb usb3-a
    both LAN {1-2}: ethernet rj45
    in DC Power In: power dc-barrel

Sources / Players / BrightSign: source
  brightsign-xt1145 | XT1145 | 7.2 x 6.5 x 0.98 | 4K signage player with HDMI input and PoE+
    out Audio Out: analog-audio 3-5mm
    in HDMI In: hdmi hdmi
    out HDMI Out: hdmi hdmi
    both USB-A: usb usb-a
    both USB-C: usb usb-c
    both RS-232: rs232 3-5mm
    both IR: ir 3-5mm
    both GPIO: gpio phoenix
    both LAN (PoE+): ethernet rj45
    in DC Power In: power dc-barrel
  brightsign-xd1035 | XD1035 | 7.2 x 4.4 x 0.98 | 4K signage player with serial and GPIO control
    out Audio Out: analog-audio 3-5mm
    out HDMI Out: hdmi hdmi
    both USB-A: usb usb-a
    both USB-C: usb usb-c
    both RS-232: rs232 3-5mm
    both IR: ir 3-5mm
    both GPIO: gpio phoenix
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel
  brightsign-hd225 | HD225 | 7.2 x 4.4 x 0.98 | Signage player with GPIO and serial control
    out Audio Out: analog-audio 3-5mm
    out HDMI Out: hdmi hdmi
    both USB-C: usb usb-c
    both RS-232: rs232 3-5mm
    both GPIO: gpio phoenix
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel

Sources / Players / Denon Professional: source
  denon-dn-500bd-mkii | DN-500BD MKII | 1 RU, 19 x 12 | Rack mount Blu-ray, DVD and CD player with balanced outputs
    out Balanced Out {L,R}: analog-audio xlr-3-male
    out Analog Out {FL,FR,C,SW,SL,SR,SBL,SBR}: analog-audio rca
    out HDMI Out: hdmi hdmi
    out Coaxial Out: spdif rca
    both USB: usb usb-a
    both RS-232C: rs232 dsub-9
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  denon-dn-700r | DN-700R | 1 RU, 19 x 11.5 | Rack mount network recorder for SD cards and USB
    in Mic/Line In {L,R}: analog-audio xlr-3-female
    in Line In {L,R}: analog-audio rca
    out Balanced Out {L,R}: analog-audio xlr-3-male
    out Line Out {L,R}: analog-audio rca
    out Phones: analog-audio quarter-inch
    in Digital In: spdif rca
    out Digital Out: spdif rca
    both USB: usb usb-a
    both RS-232C: rs232 dsub-9
    both GPIO: gpio dsub-25
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Sources / Players / NVIDIA: source
  nvidia-shield-tv-pro | SHIELD TV Pro | 6.26 x 3.86 x 1.02 | Streaming player with HDMI and Gigabit Ethernet (2019)
    out HDMI Out: hdmi hdmi
    both USB-A {1-2}: usb usb3-a
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel

Sources / Players / OPPO: source
  source-oppo-udp-203 | UDP-203 | 16.93 x 12.24 x 3.11 | 4K Ultra HD Blu-ray player with 7.1 analog outputs
    out Analog Out {FL,FR,C,SW,SL,SR,SBL,SBR}: analog-audio rca
    in HDMI In: hdmi hdmi
    out HDMI Out Main: hdmi hdmi
    out HDMI Out Audio: hdmi hdmi
    out Coaxial Out: spdif rca
    out Optical Out: spdif toslink
    both USB Front: usb usb-a
    both USB Rear {1-2}: usb usb3-a
    both RS-232C: rs232 dsub-9
    in IR In: ir 3-5mm
    in Trigger In: gpio 3-5mm
    out Trigger Out: gpio 3-5mm
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Sources / Players / Roku: source
  roku-ultra | Ultra | 4.9 x 4.9 x 0.85 | Streaming player with HDMI, USB and Ethernet
    out HDMI Out: hdmi hdmi
    both USB: usb usb-a
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel

Sources / Players / Sonos: source
  sonos-port | Port | 5.43 x 5.43 x 1.61 | Streaming music player for an existing amplifier
    in Audio In {L,R}: analog-audio rca
    out Audio Out {L,R}: analog-audio rca
    out Digital Out: spdif rca
    out 12V Trigger: gpio 3-5mm
    both LAN {1-2}: ethernet rj45
    in AC Power In: power iec-c8

Sources / Players / Tascam: source
  tascam-ss-r250n | SS-R250N | 1 RU, 19 x 12 | Rack mount network recorder for SD cards and USB
    in Balanced In {L,R}: analog-audio xlr-3-female
    in Line In {L,R}: analog-audio rca
    out Balanced Out {L,R}: analog-audio xlr-3-male
    out Line Out {L,R}: analog-audio rca
    out Phones: analog-audio quarter-inch
    in AES/EBU In: aes3 xlr-3-female
    out AES/EBU Out: aes3 xlr-3-male
    in S/PDIF In: spdif rca
    out S/PDIF Out: spdif rca
    both USB: usb usb-a
    both RS-232C: rs232 dsub-9
    both Parallel: gpio dsub-25
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  tascam-bd-mp4k | BD-MP4K | 1 RU, 19 x 12 | Rack mount 4K Ultra HD Blu-ray player with balanced outputs
    out Balanced Out {L,R}: analog-audio xlr-3-male
    out Analog Out {FL,FR,C,SW,SL,SR,SBL,SBR}: analog-audio rca
    out HDMI Out: hdmi hdmi
    out Coaxial Out: spdif rca
    both USB: usb usb-a
    both RS-232C: rs232 dsub-9
    both Parallel: gpio dsub-25
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  tascam-cd-400u | CD-400U | 1 RU, 19 x 11.8 | Rack mount CD, SD, USB and Bluetooth player with tuner
    in Aux In: analog-audio 3-5mm
    out Balanced Out {L,R}: analog-audio xlr-3-male
    out Line Out 1 {L,R}: analog-audio rca
    out Line Out 2 {L,R}: analog-audio rca
    both USB: usb usb-a
    both RS-232C: rs232 dsub-9
    in AC Power In: power iec-c14
`);
