/*
 * Builds the camera part of the catalogue, from PTZ cameras to video bars, by having
 * `readProducts` turn one text table into a value when the module loads. All headings carry the
 * role `source`, even for video bars that also take an HDMI input. None of these devices is sized
 * in rack units, so each row gives three lengths in inches, and the rack width check in the
 * catalogue test does not concern them. Port lists follow the row or run of rows they describe.
 */
import { readProducts } from "./productRows";

/**
 * The last two words of a port line are separate facts: the format says what signal runs, the
 * connector what plug fits. `Optical Out: 12g-sdi sfp-plus` is thus an SDI signal on an SFP+ cage,
 * and `NDI/LAN` has the format `ndi` on an `rj45`. Power over Ethernet is written in the label, so
 * it can split a list: the AW-UE100 has the same jacks as the AW-UE80 and AW-UE50 but says
 * `(PoE++)` instead of `(PoE+)`, and so needs its own. Outputs with different formats also need
 * separate lines, as `12G SDI Out 1` and `3G SDI Out 2` do on the AW-UE150.
 */
export const cameras = readProducts(`
Video / Cameras / Canon: source
  canon-cr-n500 | CR-N500 | 7.87 x 8.15 x 10.51 | 4K PTZ camera with XLR audio, genlock and NDI HX
    in Audio In {1-2}: analog-audio xlr-3-female
    out 3G-SDI Out: 3g-sdi bnc
    out HDMI Out: hdmi hdmi
    both RS-422: rs485 rj45
    in Genlock In: sync bnc
    both NDI/LAN (PoE+): ndi rj45
    in DC Power In: power
  canon-cr-n300 | CR-N300 | 6.1 x 6.5 x 7 | 4K PTZ camera with USB, NDI HX and 20x optical zoom
    in Audio In: analog-audio 3-5mm
    out 3G-SDI Out: 3g-sdi bnc
    out HDMI Out: hdmi hdmi
    both USB-C: usb usb-c
    both RS-422: rs485 rj45
    both NDI/LAN (PoE+): ndi rj45
    in DC Power In: power dc-barrel

Video / Cameras / Cisco: source
  cisco-room-bar | Room Bar | 21 x 2.9 x 2.9 | Video bar for small rooms with two screens
    in Mic In: analog-audio 3-5mm
    out Line Out: analog-audio 3-5mm
    in HDMI In: hdmi hdmi
    out HDMI Out {1-2}: hdmi hdmi
    both USB-C In: usb usb-c
    both USB-A: usb usb-a
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel

Video / Cameras / Logitech: source
  logitech-rally-camera | Rally Camera | 5.98 x 5.98 x 7.19 | 4K PTZ conference camera with USB-C and 15x zoom
    out 3G-SDI Out: 3g-sdi
    out HDMI Out: hdmi hdmi
    both USB-C: usb usb-c
    in DC Power In: power dc-barrel
  logitech-rally-bar | Rally Bar | 35.83 x 5.14 x 6.46 | Video bar for medium rooms with PTZ camera and two screens
    in HDMI In: hdmi hdmi
    out HDMI Out {1-2}: hdmi hdmi
    both USB-C: usb usb-c
    both USB-A {1-3}: usb usb3-a
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel

Video / Cameras / Panasonic: source
  panasonic-aw-ue100 | AW-UE100 | 6.69 x 6.57 x 9 | 4K/60 PTZ camera with NDI and 24x optical zoom
    in Audio In: analog-audio 3-5mm
    out 3G SDI Out: 3g-sdi bnc
    out HDMI Out: hdmi hdmi
    both RS-422: rs485 rj45
    both NDI/LAN (PoE++): ndi rj45
    in 12V DC In: power dc-barrel
  panasonic-aw-ue160 | AW-UE160 | 8.39 x 8.62 x 10.51 | 4K PTZ studio camera with 12G-SDI, NDI and optical output
    in Audio In: analog-audio
    out 12G SDI Out: 12g-sdi bnc
    out 3G SDI Out {1-2}: 3g-sdi bnc
    out Optical Out: 12g-sdi sfp-plus
    out HDMI Out: hdmi hdmi
    both RS-422: rs485 rj45
    in G/L In: sync bnc
    both NDI/LAN (PoE++): ndi rj45
    in 12V DC In: power xlr-4-male
  panasonic-aw-ue150 | AW-UE150 | 8.39 x 8.62 x 10.51 | 4K PTZ camera with 12G-SDI, HDMI and optical outputs
    in Audio In: analog-audio 3-5mm
    out 12G SDI Out 1: 12g-sdi bnc
    out 3G SDI Out 2: 3g-sdi bnc
    out Moni Out: 3g-sdi bnc
    out Optical Out: 12g-sdi sfp-plus
    out HDMI Out: hdmi hdmi
    in G/L In: sync bnc
    both RS-422: rs485 rj45
    both LAN (PoE++): ethernet rj45
    in 12V DC In: power xlr-4-male
  panasonic-aw-ue80 | AW-UE80 | 6.69 x 6.57 x 9 | 4K/60 PTZ camera with NDI and 24x optical zoom
  panasonic-aw-ue50 | AW-UE50 | 6.69 x 6.57 x 9 | 4K/30 PTZ camera with NDI HX and 24x optical zoom
    in Audio In: analog-audio 3-5mm
    out 3G SDI Out: 3g-sdi bnc
    out HDMI Out: hdmi hdmi
    both RS-422: rs485 rj45
    both NDI/LAN (PoE+): ndi rj45
    in 12V DC In: power dc-barrel

Video / Cameras / Poly: source
  poly-studio-x50 | Studio X50 | 30 x 4 x 4.1 | Video bar for medium rooms with two screens
    in Audio In: analog-audio 3-5mm
    out Audio Out: analog-audio 3-5mm
    in HDMI In: hdmi hdmi
    out HDMI Out {1-2}: hdmi hdmi
    both USB-C: usb usb-c
    both USB-A {1-2}: usb usb3-a
    both LAN: ethernet rj45
    in DC Power In: power dc-barrel

Video / Cameras / PTZOptics: source
  ptzoptics-move-4k-12x | Move 4K 12X | 5.6 x 6.7 x 6.5 | 4K/60 PTZ camera with auto-tracking, NDI HX and 12x zoom
  ptzoptics-move-4k-20x | Move 4K 20X | 5.6 x 6.7 x 6.5 | 4K/60 PTZ camera with auto-tracking, NDI HX and 20x zoom
  ptzoptics-move-4k-30x | Move 4K 30X | 5.6 x 6.7 x 6.5 | 4K/60 PTZ camera with auto-tracking, NDI HX and 30x zoom
    in Audio In: analog-audio 3-5mm
    out 3G-SDI Out: 3g-sdi bnc
    out HDMI Out: hdmi hdmi
    both USB: usb usb-c
    both RS-232: rs232
    both RS-485: rs485 phoenix
    both NDI/LAN (PoE+): ndi rj45
    in 12V DC In: power dc-barrel

Video / Cameras / Q-SYS: source
  qsys-nc-12x80 | NC-12x80 | 5.6 x 6.5 x 6.7 | PTZ camera with 12x zoom and 80 degree view
  qsys-nc-20x60 | NC-20x60 | 5.6 x 6.5 x 6.7 | PTZ camera with 20x zoom and 60 degree view
    out HDMI Out: hdmi hdmi
    out SDI Out: 3g-sdi bnc
    both LAN (PoE+): ethernet rj45
    in DC Power In: power dc-barrel

Video / Cameras / Sony: source
  sony-srg-x400 | SRG-X400 | 6.24 x 7.88 x 6.99 | 4K PTZ camera with 20x optical zoom
  sony-srg-x120 | SRG-X120 | 6.24 x 7.88 x 6.99 | 4K PTZ camera with 12x optical zoom
  sony-brc-x400 | BRC-X400 | 6.24 x 7.88 x 6.99 | 4K broadcast PTZ camera with 20x optical zoom
    in Audio In: analog-audio 3-5mm
    out 3G-SDI Out: 3g-sdi bnc
    out HDMI Out: hdmi hdmi
    both RS-422: rs485 rj45
    both LAN (PoE+): ethernet rj45
    in 12V DC In: power dc-barrel

Video / Cameras / Vaddio: source
  vaddio-roboshot-12e | RoboSHOT 12E SDI | 7 x 7 x 7.9 | HD PTZ camera with 12x optical zoom, SDI and HDMI
  vaddio-roboshot-30e | RoboSHOT 30E SDI | 7 x 7 x 7.9 | HD PTZ camera with 30x optical zoom, SDI and HDMI
    out 3G-SDI Out: 3g-sdi bnc
    out HDMI Out: hdmi hdmi
    both RS-232: rs232 rj45
    both LAN (PoE+): ethernet rj45
    in 12V DC In: power dc-barrel
`);
