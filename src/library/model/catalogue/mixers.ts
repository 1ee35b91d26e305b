/*
 * Declares a catalogue of digital mixers as one block of text and turns it into the exported value
 * through readProducts. The text is nested by indentation: an unindented heading gives a category
 * path, a maker and, after the colon, the kind "dsp"; below it come product lines, and below those
 * the port lines. The call sits at module level, so the text is read once, when the module is
 * first imported, and importers share that one result. The literal has no interpolation, so what
 * reaches readProducts is exactly what is typed here, including line breaks and leading spaces.
 */
import { readProducts } from "./productRows";

/**
 * A product line has four parts split by bars: id, display name, size, description. Size is three
 * numbers, or rack units plus two, as in "3 RU, 19 x 13". A port line gives direction, label, then
 * signal and connector after the colon. Braces shorten repeated labels: "ST{1-2} {L,R}" covers 2 x
 * 2 = 4 inputs. Counts in descriptions should agree with the ranges: Qu-16 has Mix Out {1-10} plus
 * Main Out {L,R}, giving its 12 analog XLR outputs. DM3 splits 16 inputs into {1-12} and {13-16}
 * because the connectors differ. yamaha-tf-rack has no port lines and stands directly above
 * yamaha-tf1, so keep that pair adjacent.
 */
export const mixers = readProducts(`
Audio / Mixers / Allen & Heath: dsp
  allen-heath-qu-16 | Qu-16 | 17.3 x 18.6 x 7.3 | Digital mixer with 16 mic/line inputs and 12 XLR outputs
    in Mic In {1-16}: analog-audio xlr-3-female
    in Line In {1-16}: analog-audio quarter-inch
    in ST{1-2} {L,R}: analog-audio quarter-inch
    in ST3: analog-audio 3-5mm
    in Talkback: analog-audio xlr-3-female
    out Mix Out {1-10}: analog-audio xlr-3-male
    out Main Out {L,R}: analog-audio xlr-3-male
    out Alt Out {L,R}: analog-audio quarter-inch
    out 2Trk Out {L,R}: analog-audio quarter-inch
    out Phones: analog-audio quarter-inch
    out AES Out: aes3 xlr-3-male
    both dSnake: dsnake ethercon
    both USB-B: usb usb-b
    both Qu-Drive: usb usb-a
    both Network: ethernet rj45
    in AC Power In: power iec-c14
  allen-heath-sq-5 | SQ-5 | 17.32 x 20.27 x 7.8 | Digital mixer with 16 mic inputs and 12 XLR outputs
    in Mic/Line In {1-16}: analog-audio xlr-3-female
    in Talkback: analog-audio xlr-3-female
    in ST{1-2} {L,R}: analog-audio quarter-inch
    in ST3: analog-audio 3-5mm
    out Output {1-12}: analog-audio xlr-3-male
    out Output {A,B}: analog-audio quarter-inch
    out Phones: analog-audio quarter-inch
    out AES Out: aes3 xlr-3-male
    both SLink: slink ethercon
    both USB-B: usb usb-b
    both SQ-Drive: usb usb-a
    in Footswitch: gpio quarter-inch
    both Network: ethernet rj45
    in AC Power In: power iec-c14
  allen-heath-sq-6 | SQ-6 | 25.12 x 20.27 x 7.8 | Digital mixer with 24 mic inputs and 14 XLR outputs
    in Mic/Line In {1-24}: analog-audio xlr-3-female
    in Talkback: analog-audio xlr-3-female
    in ST{1-2} {L,R}: analog-audio quarter-inch
    in ST3: analog-audio 3-5mm
    out Output {1-14}: analog-audio xlr-3-male
    out Output {A,B}: analog-audio quarter-inch
    out Phones: analog-audio quarter-inch
    out AES Out: aes3 xlr-3-male
    both SLink: slink ethercon
    both USB-B: usb usb-b
    both SQ-Drive: usb usb-a
    in Footswitch: gpio quarter-inch
    both Network: ethernet rj45
    in AC Power In: power iec-c14
  allen-heath-sq-7 | SQ-7 | 31.65 x 20.27 x 7.8 | Digital mixer with 32 mic inputs and 16 XLR outputs
    in Mic/Line In {1-32}: analog-audio xlr-3-female
    in Talkback: analog-audio xlr-3-female
    in ST{1-2} {L,R}: analog-audio quarter-inch
    in ST3: analog-audio 3-5mm
    out Output {1-16}: analog-audio xlr-3-male
    out Output {A,B}: analog-audio quarter-inch
    out Phones: analog-audio quarter-inch
    out AES Out: aes3 xlr-3-male
    both SLink: slink ethercon
    both USB-B: usb usb-b
    both SQ-Drive: usb usb-a
    in Footswitch: gpio quarter-inch
    both Network: ethernet rj45
    in AC Power In: power iec-c14

Audio / Mixers / Behringer: dsp
  behringer-wing | WING | 34.3 x 22.8 x 8.2 | Digital mixer with 8 mic inputs, 8 outputs and 48 stereo channels
    in Input {1-8}: analog-audio xlr-3-female
    in Aux In {1-8}: analog-audio quarter-inch
    out Output {1-8}: analog-audio xlr-3-male
    out Aux Out {1-8}: analog-audio quarter-inch
    out Phones {1-2}: analog-audio quarter-inch
    in AES/EBU In: aes3 xlr-3-female
    out AES/EBU Out: aes3 xlr-3-male
    both AES50 {A-C}: aes50 ethercon
    both USB Audio: usb usb-b
    both USB Drive: usb usb-a
    both Network {1-2}: ethernet rj45
    in AC Power In: power iec-c14
  behringer-x32 | X32 | 35.43 x 20.79 x 7.87 | Digital mixer with 32 mic inputs, 16 outputs and AES50
    in Input {1-32}: analog-audio xlr-3-female
    in Talkback: analog-audio xlr-3-female
    in Aux In {1-6}: analog-audio quarter-inch
    in Aux In RCA {5-6}: analog-audio rca
    out Output {1-16}: analog-audio xlr-3-male
    out Aux Out {1-6}: analog-audio quarter-inch
    out Aux Out RCA {5-6}: analog-audio rca
    out Monitor {L,R}: analog-audio xlr-3-male
    out Monitor {L,R} TRS: analog-audio quarter-inch
    out Phones {1-2}: analog-audio quarter-inch
    out AES/EBU Out: aes3 xlr-3-male
    both AES50 {A,B}: aes50 ethercon
    out Ultranet: ultranet rj45
    both USB Audio: usb usb-b
    both USB Drive: usb usb-a
    both Remote: ethernet rj45
    in AC Power In: power iec-c14
  behringer-x32-rack | X32 Rack | 3 RU, 19 x 13 | Rack mount digital mixer with 16 mic inputs and 8 outputs
    in Input {1-16}: analog-audio xlr-3-female
    in Aux In {1-6}: analog-audio quarter-inch
    out Output {1-8}: analog-audio xlr-3-male
    out Aux Out {1-6}: analog-audio quarter-inch
    out Monitor {L,R}: analog-audio quarter-inch
    out Phones: analog-audio quarter-inch
    both AES50 {A,B}: aes50 ethercon
    out Ultranet: ultranet rj45
    both USB Audio: usb usb-b
    both USB Drive: usb usb-a
    both Remote: ethernet rj45
    in AC Power In: power iec-c14
  behringer-xr18 | X AIR XR18 | 13.1 x 5.9 x 5.5 | Tablet-controlled mixer with 16 mic inputs and 6 aux outputs
    in Input {1-16}: analog-audio xlr-quarter-inch-combo
    in Line In {17-18}: analog-audio quarter-inch
    out Aux Out {1-6}: analog-audio xlr-3-male
    out Main {L,R}: analog-audio xlr-3-male
    out Phones: analog-audio quarter-inch
    out Ultranet: ultranet rj45
    both USB: usb usb-b
    both Ethernet: ethernet rj45
    in AC Power In: power iec-c14

Audio / Mixers / Midas: dsp
  midas-m32 | M32 | 35.08 x 24.09 x 10.08 | Digital mixer with 32 mic inputs, 16 outputs and AES50
    in Input {1-32}: analog-audio xlr-3-female
    in Talkback: analog-audio xlr-3-female
    in Aux In {1-6}: analog-audio quarter-inch
    in Aux In RCA {5-6}: analog-audio rca
    out Output {1-16}: analog-audio xlr-3-male
    out Aux Out {1-6}: analog-audio quarter-inch
    out Aux Out RCA {5-6}: analog-audio rca
    out Monitor {L,R}: analog-audio xlr-3-male
    out Monitor {L,R} TRS: analog-audio quarter-inch
    out Phones {1-2}: analog-audio quarter-inch
    out AES/EBU Out: aes3 xlr-3-male
    both AES50 {A,B}: aes50 ethercon
    out Ultranet: ultranet rj45
    both USB Audio: usb usb-b
    both USB Drive: usb usb-a
    both Remote: ethernet rj45
    in AC Power In: power iec-c14
  midas-mr18 | MR18 | 13.1 x 5.9 x 5.5 | Tablet-controlled mixer with 16 mic inputs and 6 aux outputs
    in Input {1-16}: analog-audio xlr-quarter-inch-combo
    in Line In {17-18}: analog-audio quarter-inch
    out Aux Out {1-6}: analog-audio xlr-3-male
    out Main {L,R}: analog-audio xlr-3-male
    out Phones: analog-audio quarter-inch
    out Ultranet: ultranet rj45
    both USB: usb usb-b
    both Ethernet: ethernet rj45
    in AC Power In: power iec-c14

Audio / Mixers / Soundcraft: dsp
  soundcraft-ui24r | Ui24R | 4 RU, 19 x 5.9 | Tablet-controlled mixer with 20 mic inputs and 8 aux outputs
    in Mic/Line In {1-10}: analog-audio xlr-quarter-inch-combo
    in Mic In {11-20}: analog-audio xlr-3-female
    in Line In {L,R}: analog-audio rca
    out Aux Out {1-8}: analog-audio xlr-3-male
    out Main Out {L,R}: analog-audio xlr-3-male
    out Main Out {L,R} TRS: analog-audio quarter-inch
    out Phones {1-2}: analog-audio quarter-inch
    out HDMI Out: hdmi hdmi
    both USB-B: usb usb-b
    both USB-A {1-2}: usb usb-a
    both Ethernet: ethernet rj45
    in AC Power In: power iec-c14

Audio / Mixers / Yamaha: dsp
  yamaha-dm3 | DM3 | 12.6 x 17.91 x 5.51 | Compact digital mixer with 16 inputs, 8 outputs and Dante
    in Input {1-12}: analog-audio xlr-3-female
    in Input {13-16}: analog-audio xlr-quarter-inch-combo
    out Omni Out {1-8}: analog-audio xlr-3-male
    out Phones: analog-audio quarter-inch
    both USB To Host: usb usb-b
    both USB To Device: usb usb-a
    both Dante {Primary,Secondary}: dante rj45
    both Network: ethernet rj45
    in AC Power In: power iec-c14
  yamaha-dm7 | DM7 | 31.22 x 22.2 x 12.76 | Digital mixer with 32 inputs, 16 outputs and Dante
    in Input {1-32}: analog-audio xlr-3-female
    out Omni Out {1-16}: analog-audio xlr-3-male
    out Phones: analog-audio quarter-inch
    in AES/EBU In: aes3 xlr-3-female
    out AES/EBU Out: aes3 xlr-3-male
    both USB To Host: usb usb-b
    both USB To Device: usb usb-a
    both GPI: gpio dsub-15
    in Word Clock In: sync bnc
    out Word Clock Out: sync bnc
    both Dante {Primary,Secondary}: dante ethercon
    both Network: ethernet rj45
    in AC Power In {1-2}: power iec-c14
  yamaha-dm7-compact | DM7 Compact | 18.43 x 22.2 x 12.76 | Digital mixer with 16 inputs, 16 outputs and Dante
    in Input {1-16}: analog-audio xlr-3-female
    out Omni Out {1-16}: analog-audio xlr-3-male
    out Phones: analog-audio quarter-inch
    in AES/EBU In: aes3 xlr-3-female
    out AES/EBU Out: aes3 xlr-3-male
    both USB To Host: usb usb-b
    both USB To Device: usb usb-a
    both GPI: gpio dsub-15
    in Word Clock In: sync bnc
    out Word Clock Out: sync bnc
    both Dante {Primary,Secondary}: dante ethercon
    both Network: ethernet rj45
    in AC Power In {1-2}: power iec-c14
  yamaha-ql1 | QL1 | 18.43 x 22.13 x 10.71 | Digital mixer with 16 inputs, 8 outputs and Dante
    in Input {1-16}: analog-audio xlr-3-female
    out Omni Out {1-8}: analog-audio xlr-3-male
    out Phones: analog-audio quarter-inch
    out Digital Out: aes3 xlr-3-male
    both USB: usb usb-a
    both GPI: gpio dsub-15
    in Word Clock In: sync bnc
    out Word Clock Out: sync bnc
    both Dante {Primary,Secondary}: dante ethercon
    both Network: ethernet rj45
    in AC Power In: power iec-c14
  yamaha-ql5 | QL5 | 41.46 x 22.13 x 10.71 | Digital mixer with 32 inputs, 16 outputs and Dante
    in Input {1-32}: analog-audio xlr-3-female
    out Omni Out {1-16}: analog-audio xlr-3-male
    out Phones: analog-audio quarter-inch
    out Digital Out: aes3 xlr-3-male
    both USB: usb usb-a
    both GPI: gpio dsub-15
    in Word Clock In: sync bnc
    out Word Clock Out: sync bnc
    both Dante {Primary,Secondary}: dante ethercon
    both Network: ethernet rj45
    in AC Power In: power iec-c14
  yamaha-tf-rack | TF-RACK | 3 RU, 19 x 16.34     | Rack mount digital mixer with 16 mic/line inputs and 16 outputs
  yamaha-tf1     | TF1     | 20.08 x 23.58 x 8.86 | Digital mixer with 16 mic/line inputs and 16 outputs
    in Input {1-16}: analog-audio xlr-quarter-inch-combo
    in ST In {1-2} {L,R}: analog-audio rca
    out Omni Out {1-16}: analog-audio xlr-3-male
    out Phones: analog-audio quarter-inch
    both USB To Host: usb usb-b
    both USB To Device: usb usb-a
    in Foot SW: gpio quarter-inch
    both Network: ethernet rj45
    in AC Power In: power iec-c14
  yamaha-tf3 | TF3 | 28.19 x 23.58 x 8.86 | Digital mixer with 24 mic/line inputs and 16 outputs
    in Input {1-24}: analog-audio xlr-quarter-inch-combo
    in ST In {1-2} {L,R}: analog-audio rca
    out Omni Out {1-16}: analog-audio xlr-3-male
    out Phones: analog-audio quarter-inch
    both USB To Host: usb usb-b
    both USB To Device: usb usb-a
    in Foot SW: gpio quarter-inch
    both Network: ethernet rj45
    in AC Power In: power iec-c14
  yamaha-tf5 | TF5 | 34.09 x 23.58 x 8.86 | Digital mixer with 32 mic/line inputs and 16 outputs
    in Input {1-32}: analog-audio xlr-quarter-inch-combo
    in ST In {1-2} {L,R}: analog-audio rca
    out Omni Out {1-16}: analog-audio xlr-3-male
    out Phones: analog-audio quarter-inch
    both USB To Host: usb usb-b
    both USB To Device: usb usb-a
    in Foot SW: gpio quarter-inch
    both Network: ethernet rj45
    in AC Power In: power iec-c14
`);
