/*
 * Builds a product list, mostly of AV-over-IP, HDBaseT and NDI endpoints, by handing one block of
 * text to readProducts as the module loads. Headings, models and sizes are parsed at that moment,
 * so a malformed heading or size throws during import. Jack lines are only gathered then; they are
 * parsed when a product's ports are first read, so a wrong direction or unknown format stays
 * unnoticed until that read. Devices in neighbouring lines hold one panel between them and return
 * the very same ports array, so a change made in place to one shows in the others.
 */
import { readProducts } from "./productRows";

/**
 * Blank lines separate headings, so none may stand between a device and its jacks. A heading
 * carries one role, which is why Crestron appears three times. DM-NVX-350, 351 and 352 share the
 * twelve ports below them, "HDMI In {1-2}" counting as two; the DM-NVX-360 line follows jacks and
 * so opens a new panel. "5.54 x 1.4 x 2.83" gives width, depth and height without rack mounting,
 * whereas "½ RU, 8.6 x 10" gives half rack width, one unit, 8.6 wide, 10 deep and a height
 * computed from the unit. "Audio Out: analog-audio" names no connector, so that port has no
 * connector property.
 */
export const networkVideo = readProducts(`
Video / AVoIP / Aurora Multimedia: transceiver
  aurora-ipx-tc3-wp       | IPX-TC3-WP       | 5.54 x 1.4 x 2.83 | Wall plate 4K60 transceiver over 10G Ethernet
  aurora-ipx-tc3a         | IPX-TC3A         | 4 x 6.88 x 1.09   | 4K60 transceiver over 10G Ethernet
  aurora-ipx-tc3a-pro     | IPX-TC3A-PRO     | 4 x 6.88 x 1.09   | 4K60 transceiver over 10G Ethernet, Pro version
  aurora-ipx-tc3a-wp3-pro | IPX-TC3A-WP3-PRO | 5.54 x 1.4 x 2.83 | Three-gang wall plate 4K60 transceiver over 10G Ethernet
    in HDMI In: hdmi hdmi
    out HDMI Out: hdmi hdmi
    both 10G LAN (PoE+): ipbaset rj45
    both USB Host: usb usb-b
    both RS-232: rs232 phoenix
    out IR: ir phoenix

Video / AVoIP / Crestron: transceiver
  crestron-dm-nvx-350 | DM-NVX-350 | 8.3 x 6 x 1.4 | 4K60 encoder/decoder with two HDMI inputs
  crestron-dm-nvx-351 | DM-NVX-351 | 8.3 x 6 x 1.4 | 4K60 encoder/decoder with surround downmix
  crestron-dm-nvx-352 | DM-NVX-352 | 8.3 x 6 x 1.4 | 4K60 encoder/decoder with downmix and Dante
    both Audio I/O: analog-audio phoenix
    in HDMI In {1-2}: hdmi hdmi
    out HDMI Out: hdmi hdmi
    both Ethernet 1 (PoE+): dm-nvx rj45
    both SFP 3: dm-nvx sfp
    both USB Host: usb usb-b
    both USB Device: usb usb-a
    both COM: rs232 phoenix
    out IR: ir phoenix
    both Ethernet 2: ethernet rj45
    in 24 VDC In: power dc-barrel
  crestron-dm-nvx-360 | DM-NVX-360 | 7.5 x 5 x 1.3 | 4K60 encoder/decoder with HDMI input and output
  crestron-dm-nvx-363 | DM-NVX-363 | 7.5 x 5 x 1.3 | 4K60 encoder/decoder with downmix and Dante
    both Audio I/O: analog-audio phoenix
    in HDMI In: hdmi hdmi
    out HDMI Out: hdmi hdmi
    both Ethernet 1 (PoE+): dm-nvx rj45
    both SFP 3: dm-nvx sfp
    both USB Host: usb usb-b
    both USB Device: usb usb-a
    both COM: rs232 phoenix
    out IR: ir phoenix
    both Ethernet 2: ethernet rj45
    in 24 VDC In: power dc-barrel

Video / AVoIP / Crestron: transmitter
  crestron-dm-nvx-e30 | DM-NVX-E30 | 7.5 x 5 x 1.1 | 4K60 encoder
    in Audio In: analog-audio phoenix
    in HDMI In: hdmi hdmi
    both Ethernet 1 (PoE+): dm-nvx rj45
    both SFP 2: dm-nvx sfp
    both COM: rs232 phoenix
    out IR: ir phoenix
    in 24 VDC In: power dc-barrel
  crestron-dm-nvx-e20 | DM-NVX-E20 | 5 x 4 x 1.1 | Compact 4K encoder
    in HDMI In: hdmi hdmi
    both Ethernet (PoE+): dm-nvx rj45
    both COM: rs232 phoenix
    out IR: ir phoenix
  crestron-dm-nvx-e760 | DM-NVX-E760 | 7.5 x 5 x 1.3 | 4K60 encoder with DM 8G+ input
    in DM In: hdbaset rj45
    both Ethernet 1 (PoE+): dm-nvx rj45
    both SFP 2: dm-nvx sfp
    in 24 VDC In: power dc-barrel
  crestron-dm-tx-201-c | DM-TX-201-C | 8.3 x 6 x 1.4 | DM 8G+ transmitter with HDMI and VGA inputs
    in Audio In: analog-audio 3-5mm
    in HDMI In: hdmi hdmi
    in VGA In: vga vga
    out HDMI Out: hdmi hdmi
    out DM Out: hdbaset rj45
    both USB HID: usb usb-b
    both LAN: ethernet rj45
    in 24 VDC In: power dc-barrel

Video / AVoIP / Crestron: receiver
  crestron-dm-nvx-d30 | DM-NVX-D30 | 7.5 x 5 x 1.1 | 4K60 decoder
    out Audio Out: analog-audio phoenix
    out HDMI Out: hdmi hdmi
    both Ethernet 1 (PoE+): dm-nvx rj45
    both SFP 2: dm-nvx sfp
    both COM: rs232 phoenix
    out IR: ir phoenix
    in 24 VDC In: power dc-barrel
  crestron-dm-nvx-d20 | DM-NVX-D20 | 5 x 4 x 1.1 | Compact 4K decoder
    out Audio Out: analog-audio phoenix
    out HDMI Out: hdmi hdmi
    both Ethernet (PoE+): dm-nvx rj45
    both COM: rs232 phoenix
    out IR: ir phoenix
  crestron-am-3200-w | AM-3200-WF | 7.5 x 5 x 1.2 | AirMedia wireless presentation receiver with Wi-Fi
    out Audio Out: analog-audio phoenix
    in HDMI In: hdmi hdmi
    out HDMI Out: hdmi hdmi
    both USB: usb usb-a
    both COM: rs232 phoenix
    out IR: ir phoenix
    both LAN (PoE+): ethernet rj45
    in 24 VDC In: power dc-barrel
  crestron-dm-rmc-4k-scaler-c | DM-RMC-4K-SCALER-C | 8.3 x 6 x 1.4 | DM 8G+ receiver and room controller with scaler
    out Audio Out: analog-audio phoenix
    in DM In: hdbaset rj45
    out HDMI Out: hdmi hdmi
    both USB HID: usb usb-a
    both COM: rs232 phoenix
    out IR: ir phoenix
    both LAN: ethernet rj45
    in 24 VDC In: power dc-barrel
  crestron-dm-rmc-4k-100-c | DM-RMC-4K-100-C | 5 x 4 x 1.1 | DM 8G+ receiver and room controller
    in DM In: hdbaset rj45
    out HDMI Out: hdmi hdmi
    both COM: rs232 phoenix
    out IR: ir phoenix
    both LAN: ethernet rj45
    in 24 VDC In: power dc-barrel

Video / AVoIP / Extron: transmitter
  extron-dtp-hdmi-4k-230-tx | DTP HDMI 4K 230 Tx | 4.3 x 3 x 1 | Twisted pair transmitter for HDMI, audio and control, 70 m
    in Audio In: analog-audio 3-5mm
    in HDMI In: hdmi hdmi
    out DTP Out: hdbaset rj45
    both RS-232: rs232 phoenix
    both IR: ir phoenix
    in 12 VDC In: power phoenix

Video / AVoIP / Extron: receiver
  extron-dtp-hdmi-4k-230-rx | DTP HDMI 4K 230 Rx | 4.3 x 3 x 1 | Twisted pair receiver for HDMI, audio and control, 70 m
    out Audio Out: analog-audio
    in DTP In: hdbaset rj45
    out HDMI Out: hdmi hdmi
    both RS-232: rs232 phoenix
    both IR: ir phoenix
    in 12 VDC In: power phoenix

Video / AVoIP / Kramer: transmitter
  kramer-tp-580t | TP-580T | 4.7 x 2.8 x 1 | HDBaseT transmitter for HDMI, RS-232 and IR
    in HDMI In: hdmi hdmi
    out HDBT Out: hdbaset rj45
    both RS-232: rs232 phoenix
    both IR: ir 3-5mm
    in 12 VDC In: power dc-barrel

Video / AVoIP / Kramer: receiver
  kramer-tp-580r | TP-580R | 4.7 x 2.8 x 1 | HDBaseT receiver for HDMI, RS-232 and IR
    in HDBT In: hdbaset rj45
    out HDMI Out: hdmi hdmi
    both RS-232: rs232 phoenix
    both IR: ir 3-5mm
    in 12 VDC In: power dc-barrel

Video / AVoIP / Lightware: transmitter
  lightware-hdmi-tps-tx95 | HDMI-TPS-TX95 | 3.95 x 5.16 x 1.02 | HDBaseT transmitter for HDMI, Ethernet, RS-232 and IR
    in HDMI In: hdmi hdmi
    out TPS Out: hdbaset rj45
    both RS-232: rs232 phoenix
    in IR In: ir 3-5mm
    out IR Out: ir 3-5mm
    both LAN: ethernet rj45
    in 12 VDC In: power dc-barrel

Video / AVoIP / Lightware: receiver
  lightware-hdmi-tps-rx95 | HDMI-TPS-RX95 | 3.95 x 5.16 x 1.02 | HDBaseT receiver for HDMI, Ethernet, RS-232 and IR
    in TPS In: hdbaset rj45
    out HDMI Out: hdmi hdmi
    both RS-232: rs232 phoenix
    in IR In: ir 3-5mm
    out IR Out: ir 3-5mm
    both LAN: ethernet rj45
    in 12 VDC In: power dc-barrel

Video / AVoIP / Magewell: transmitter
  magewell-pro-convert-hdmi-plus | Pro Convert HDMI Plus | 3.97 x 2.37 x 0.91 | HDMI to NDI encoder with loop output
    in HDMI In: hdmi hdmi
    out HDMI Loop Out: hdmi hdmi
    both USB: usb usb-b
    both LAN (PoE): ndi rj45

Video / AVoIP / Magewell: receiver
  magewell-pro-convert-ndi-to-hdmi | Pro Convert for NDI to HDMI | 3.97 x 2.37 x 0.91 | NDI to HDMI decoder
    out HDMI Out: hdmi hdmi
    both USB: usb usb-b
    both LAN (PoE): ndi rj45

Video / AVoIP / Q-SYS: transceiver
  qsys-nv-21-hu | NV-21-HU | ½ RU, 8.6 x 5.1 | Network video endpoint with HDMI and USB-C inputs
    in HDMI In: hdmi hdmi
    out HDMI Out: hdmi hdmi
    both USB-C In: usb usb-c
    both USB Host: usb usb-a
    both LAN (PoE++): ethernet rj45
    in DC Power In: power dc-barrel
  qsys-nv-32-h | NV-32-H | ½ RU, 8.6 x 10 | Network video endpoint with 3 HDMI inputs and 2 outputs
    in HDMI In {1-3}: hdmi hdmi
    out HDMI Out {1-2}: hdmi hdmi
    both USB Device: usb usb-b
    both USB Host: usb usb-a
    both RS-232: rs232 phoenix
    out IR Out: ir phoenix
    both LAN A (PoE++): ethernet rj45
    both LAN B: ethernet rj45
    in DC Power In: power phoenix
`);
