/*
 * Builds the display and projector part of the built-in catalogue from one block of text, which
 * goes through `readProducts` once, when the module is first loaded. The result is exported as
 * `displays`, and `catalogueItems` spreads it in after the cameras and before the control devices.
 * The text is layered: a heading gives a category path and, after the colon, a kind (`display` or
 * `projector`), product rows follow it, and port lines follow the product rows they belong to.
 * Meaning therefore depends on position, so moving a line can change a product without any type
 * error.
 */
import { readProducts } from "./productRows";

/**
 * Rows hold id, model name, size and description, split by `|`, so commas as in `5,200 lumens` are
 * plain text. Sizes run width x depth x height in inches: `lg-43uh5n` is 37.84 wide, 1.57 deep and
 * 21.81 high. A port list serves the whole run of rows above it, and the next product row starts a
 * new run: the six UH5N rows share `DP In`, while the UL3J rows below have their own list without
 * it. Insert a model only into a run whose ports match. Braces shorten numbered ports, so `HDMI In
 * {1-3}` covers three inputs. The connector after the signal can be absent, as in `power`.
 */
export const displays = readProducts(`
Video / Displays / Large Format / LG: display
  lg-43uh5n | 43UH5N-E | 37.84 x 1.57 x 21.81 | 43 in 4K signage display for 24/7 use
  lg-50uh5n | 50UH5N-E | 43.93 x 1.57 x 25.23 | 50 in 4K signage display for 24/7 use
  lg-55uh5n | 55UH5N-E | 48.41 x 1.57 x 27.75 | 55 in 4K signage display for 24/7 use
  lg-65uh5n | 65UH5N-E | 57.03 x 1.57 x 32.6  | 65 in 4K signage display for 24/7 use
  lg-75uh5n | 75UH5N-E | 65.74 x 1.57 x 37.5  | 75 in 4K signage display for 24/7 use
  lg-86uh5n | 86UH5N-E | 75.39 x 1.57 x 42.93 | 86 in 4K signage display for 24/7 use
    in Audio In: analog-audio 3-5mm
    out Audio Out: analog-audio 3-5mm
    in HDMI In {1-3}: hdmi hdmi
    in DP In: displayport displayport
    both USB: usb usb-a
    in RS-232C In: rs232 3-5mm
    out RS-232C Out: rs232 3-5mm
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  lg-43ul3j | 43UL3J-E | 38.07 x 2.25 x 22.2  | 43 in 4K signage display for daytime use
  lg-50ul3j | 50UL3J-E | 44.13 x 2.25 x 25.63 | 50 in 4K signage display for daytime use
  lg-55ul3j | 55UL3J-E | 48.62 x 2.26 x 28.15 | 55 in 4K signage display for daytime use
  lg-65ul3j | 65UL3J-E | 57.17 x 2.27 x 32.99 | 65 in 4K signage display for daytime use
  lg-75ul3j | 75UL3J-E | 66.06 x 2.36 x 37.95 | 75 in 4K signage display for daytime use
  lg-86ul3j | 86UL3J-E | 75.87 x 2.36 x 43.46 | 86 in 4K signage display for daytime use
    in HDMI In {1-3}: hdmi hdmi
    out Optical Out: spdif toslink
    both USB: usb usb-a
    in RS-232C In: rs232 3-5mm
    both LAN: ethernet rj45
    in AC Power In: power

Video / Displays / Large Format / NEC: display
  nec-me431 | MultiSync ME431 | 38.15 x 2.52 x 21.97 | 43 in 4K display for meeting rooms and signage
  nec-me501 | MultiSync ME501 | 44.25 x 2.52 x 25.39 | 50 in 4K display for meeting rooms and signage
  nec-me551 | MultiSync ME551 | 48.74 x 2.52 x 27.91 | 55 in 4K display for meeting rooms and signage
  nec-me651 | MultiSync ME651 | 57.36 x 2.52 x 32.76 | 65 in 4K display for meeting rooms and signage
    in Audio In: analog-audio 3-5mm
    out Audio Out: analog-audio 3-5mm
    in HDMI In {1-2}: hdmi hdmi
    in DisplayPort In: displayport displayport
    both USB: usb usb-a
    both RS-232C: rs232 dsub-9
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Video / Displays / Large Format / Samsung: display
  samsung-qb43c | QB43C | 38.12 x 1.12 x 21.95 | 43 in 4K signage display for daytime use
  samsung-qb50c | QB50C | 44.29 x 1.12 x 25.42 | 50 in 4K signage display for daytime use
  samsung-qb55c | QB55C | 48.76 x 1.12 x 27.94 | 55 in 4K signage display for daytime use
  samsung-qb65c | QB65C | 57.38 x 1.12 x 32.79 | 65 in 4K signage display for daytime use
  samsung-qb75c | QB75C | 66.07 x 1.12 x 37.66 | 75 in 4K signage display for daytime use
    out Audio Out: analog-audio 3-5mm
    in HDMI In {1-3}: hdmi hdmi
    both USB {1-2}: usb usb-a
    in RS-232C In: rs232 3-5mm
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  samsung-qm43c | QM43C | 38.12 x 1.12 x 21.95 | 43 in 4K signage display for 24/7 use
  samsung-qm50c | QM50C | 44.29 x 1.12 x 25.42 | 50 in 4K signage display for 24/7 use
  samsung-qm55c | QM55C | 48.76 x 1.12 x 27.94 | 55 in 4K signage display for 24/7 use
  samsung-qm65c | QM65C | 57.38 x 1.12 x 32.79 | 65 in 4K signage display for 24/7 use
  samsung-qm75c | QM75C | 66.07 x 1.12 x 37.66 | 75 in 4K signage display for 24/7 use
  samsung-qm85c | QM85C | 74.83 x 1.12 x 42.58 | 85 in 4K signage display for 24/7 use
  samsung-qh43c | QH43C | 38.12 x 1.12 x 21.95 | 43 in bright 4K signage display for 24/7 use
  samsung-qh50c | QH50C | 44.29 x 1.12 x 25.42 | 50 in bright 4K signage display for 24/7 use
  samsung-qh55c | QH55C | 48.76 x 1.12 x 27.94 | 55 in bright 4K signage display for 24/7 use
  samsung-qh65c | QH65C | 57.38 x 1.12 x 32.79 | 65 in bright 4K signage display for 24/7 use
  samsung-qh75c | QH75C | 66.07 x 1.12 x 37.66 | 75 in bright 4K signage display for 24/7 use
    in Audio In: analog-audio 3-5mm
    out Audio Out: analog-audio 3-5mm
    in HDMI In {1-3}: hdmi hdmi
    in DP In: displayport displayport
    both USB {1-2}: usb usb-a
    in RS-232C In: rs232 3-5mm
    out RS-232C Out: rs232 3-5mm
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Video / Displays / Large Format / Sony: display
  sony-fw-43bz30l | FW-43BZ30L | 38.19 x 2.8 x 22.44  | 43 in 4K professional BRAVIA display
  sony-fw-50bz30l | FW-50BZ30L | 44.33 x 2.8 x 25.71  | 50 in 4K professional BRAVIA display
  sony-fw-55bz30l | FW-55BZ30L | 48.94 x 2.8 x 28.39  | 55 in 4K professional BRAVIA display
  sony-fw-65bz30l | FW-65BZ30L | 57.56 x 2.8 x 33.27  | 65 in 4K professional BRAVIA display
  sony-fw-75bz30l | FW-75BZ30L | 66.06 x 2.8 x 38.07  | 75 in 4K professional BRAVIA display
  sony-fw-85bz30l | FW-85BZ30L | 75.08 x 2.8 x 43.23  | 85 in 4K professional BRAVIA display
  sony-fw-55bz40l | FW-55BZ40L | 48.54 x 2.32 x 28.03 | 55 in bright 4K professional BRAVIA display
  sony-fw-65bz40l | FW-65BZ40L | 57.17 x 2.32 x 32.83 | 65 in bright 4K professional BRAVIA display
  sony-fw-75bz40l | FW-75BZ40L | 65.87 x 2.32 x 37.72 | 75 in bright 4K professional BRAVIA display
  sony-fw-85bz40l | FW-85BZ40L | 74.69 x 2.32 x 42.72 | 85 in bright 4K professional BRAVIA display
    out Audio Out: analog-audio 3-5mm
    in HDMI In {1-4}: hdmi hdmi
    out Optical Out: spdif toslink
    both USB {1-2}: usb usb-a
    both RS-232C: rs232
    both LAN: ethernet rj45
    in AC Power In: power

Video / Displays / Projectors / Epson: projector
  epson-eb-l530u | EB-L530U | 17.32 x 11.97 x 4.8 | WUXGA laser projector, 5,200 lumens
  epson-eb-l630u | EB-L630U | 17.32 x 11.97 x 4.8 | WUXGA laser projector, 6,200 lumens
  epson-eb-l730u | EB-L730U | 17.32 x 11.97 x 4.8 | WUXGA laser projector, 7,000 lumens
    in Audio In {1-2}: analog-audio 3-5mm
    out Audio Out: analog-audio 3-5mm
    in HDMI In {1-2}: hdmi hdmi
    in HDBaseT In: hdbaset rj45
    in Computer {1-2}: vga vga
    out Monitor Out: vga vga
    both USB-A: usb usb-a
    both USB-B: usb usb-b
    both RS-232C: rs232 dsub-9
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  epson-eb-pu1007 | EB-PU1007W | 21.46 x 17.17 x 6.46 | WUXGA laser projector for exchangeable lenses, 7,000 lumens
    in Audio In: analog-audio 3-5mm
    out Audio Out: analog-audio 3-5mm
    in HDMI In {1-2}: hdmi hdmi
    in HDBaseT In: hdbaset rj45
    in DVI-D In: dvi dvi
    in Computer In: vga vga
    both USB-A: usb usb-a
    both RS-232C: rs232 dsub-9
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Video / Displays / Projectors / NEC: projector
  nec-pa804ul  | PA804UL  | 19.65 x 15.98 x 6.46 | WUXGA laser projector for exchangeable lenses, 8,200 lumens
  nec-pa1004ul | PA1004UL | 19.65 x 15.98 x 6.46 | WUXGA laser projector for exchangeable lenses, 10,000 lumens
    in Audio In: analog-audio 3-5mm
    out Audio Out: analog-audio 3-5mm
    in HDMI In {1-2}: hdmi hdmi
    in DisplayPort In: displayport displayport
    in HDBaseT In: hdbaset rj45
    out HDBaseT Out: hdbaset rj45
    in Computer In: vga vga
    both USB-A: usb usb-a
    both PC Control: rs232 dsub-9
    in Remote: ir 3-5mm
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Video / Displays / Projectors / Panasonic: projector
  panasonic-pt-mz680 | PT-MZ680 | 22.05 x 17.44 x 7.87 | WUXGA laser projector for exchangeable lenses, 6,500 lumens
  panasonic-pt-mz780 | PT-MZ780 | 22.05 x 17.44 x 7.87 | WUXGA laser projector for exchangeable lenses, 7,000 lumens
  panasonic-pt-mz880 | PT-MZ880 | 22.05 x 17.44 x 7.87 | WUXGA laser projector for exchangeable lenses, 8,000 lumens
    in Audio In: analog-audio 3-5mm
    out Audio Out: analog-audio 3-5mm
    in HDMI In {1-2}: hdmi hdmi
    in Digital Link: hdbaset rj45
    in Computer In: vga vga
    both USB-A: usb usb-a
    both Serial In: rs232 dsub-9
    in Remote 2 In: gpio dsub-9
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  panasonic-pt-rz890 | PT-RZ890 | 19.61 x 22.87 x 7.87 | WUXGA one-chip DLP laser projector for exchangeable lenses
  panasonic-pt-rz990 | PT-RZ990 | 19.61 x 22.87 x 7.87 | WUXGA one-chip DLP laser projector for exchangeable lenses
    in SDI In: 3g-sdi bnc
    in HDMI In: hdmi hdmi
    in Digital Link: hdbaset rj45
    in DVI-D In: dvi dvi
    in RGB 1 {R,G,B,H,V}: vga bnc
    in RGB 2 In: vga vga
    in Serial In: rs232 dsub-9
    out Serial Out: rs232 dsub-9
    in Remote 1 In: gpio 3-5mm
    out Remote 1 Out: gpio 3-5mm
    in Remote 2 In: gpio dsub-9
    in Sync In: sync bnc
    out Sync Out: sync bnc
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
  panasonic-pt-vmz51 | PT-VMZ51 | 15.71 x 13.7 x 5.24 | WUXGA portable laser projector, 5,200 lumens
  panasonic-pt-vmz61 | PT-VMZ61 | 15.71 x 13.7 x 5.24 | WUXGA portable laser projector, 6,200 lumens
  panasonic-pt-vmz71 | PT-VMZ71 | 15.71 x 13.7 x 5.24 | WUXGA portable laser projector, 7,000 lumens
    in Audio In 1: analog-audio 3-5mm
    in Audio In 2 {L,R}: analog-audio rca
    out Audio Out: analog-audio 3-5mm
    in HDMI In {1-2}: hdmi hdmi
    in Digital Link: hdbaset rj45
    in Computer 1 In: vga vga
    both Computer 2 In/Monitor Out: vga vga
    both USB-A: usb usb-a
    both Serial In: rs232 dsub-9
    both LAN: ethernet rj45
    in AC Power In: power iec-c14

Video / Displays / Projectors / Sony: projector
  sony-vpl-fhz75 | VPL-FHZ75 | 18.11 x 20.28 x 6.65 | WUXGA laser projector for exchangeable lenses, 6,500 lumens
    in Audio In: analog-audio 3-5mm
    out Audio Out: analog-audio 3-5mm
    in RGB In A: vga vga
    in DVI-D In B: dvi dvi
    in HDMI In C: hdmi hdmi
    in HDBaseT In D: hdbaset rj45
    out Monitor Out: vga vga
    both RS-232C: rs232 dsub-9
    in Control S In: ir 3-5mm
    both LAN: ethernet rj45
    in AC Power In: power iec-c14
`);
