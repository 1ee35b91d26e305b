/*
 * Spells out, as plain data, which part ids belong together: one flat list of groups for touch
 * screens and one list of folders whose groups are manufacturers. Both tables are built once, when
 * the module loads, by splitting blocks of text into arrays of ids. The folder table goes through
 * folder, which also derives the id and label of each group from the keys it is given. Both
 * helpers stand below the tables that call them, which works only because function declarations
 * are hoisted; as const arrow functions they would throw at load. No id is looked up here, so a
 * misspelt one raises no error in this module.
 */
import type { Id } from "../../../foundations/model/scene";
import type { PartGroup } from "./elevationPartFolders";

/** Which equipment lies in which folder. An id that no part has is passed over. */
interface ListedFolder {
  /**
   * Also the start of the id of each group inside: `gear-audio` leads to `gear-audio-biamp`.
   * Changing it therefore changes the ids of all its groups, and two folders with the same id
   * could end up with equal group ids.
   */
  id: string;
  /**
   * Unlike the id, this can be reworded freely as far as this module goes: nothing here is derived
   * from it.
   */
  label: string;
  /**
   * In the order in which the manufacturers are written in the call of folder, because JavaScript
   * keeps string keys in the order of insertion. A name made up only of digits would be the
   * exception: integer keys come first.
   */
  groups: PartGroup[];
}

/**
 * Groups without a folder around them, so their ids are written by hand. `crestronTouch` does not
 * follow the pattern that folder derives, and passing these lists through folder would give the
 * groups other ids. Whatever holds on to the present ids would then no longer find them.
 */
export const touchScreenGroups: readonly PartGroup[] = [
  {
    id: "aurora",
    label: "Aurora",
    partIds: idList(`
      aurora-rxt-4dv aurora-rxt-6dv aurora-rxt-6dv-10g aurora-rxt-8d-g3 aurora-rxt-12d-g3
      aurora-rxt-10-vs aurora-rxt-15-vs aurora-rxt-21-vs
    `),
  },
  {
    id: "crestronTouch",
    label: "Crestron",
    partIds: idList(`
      crestron-ts-1070 crestron-ts-570 crestron-ts-770 crestron-tst-1080 crestron-tsw-1070
      crestron-tsw-570 crestron-tsw-770
    `),
  },
  {
    id: "leaTouch",
    label: "LEA",
    partIds: idList(`
      lea-connect-series-glass lea-connect-series-touch
    `),
  },
  {
    id: "qsys",
    label: "Q-SYS",
    partIds: idList(`
      qsys-tsc-55-g3
    `),
  },
];

/**
 * Each key is a manufacturer and each string holds its ids, with spaces and line breaks between
 * them as suits the line length. A manufacturer may appear in several folders: Crestron gets
 * `gear-control-crestron`, `gear-switching-crestron` and `gear-video-crestron`, kept apart by the
 * id of the folder. Inside one folder it can have one key only, so further ids go into the
 * existing block. The ids have to match those of the parts letter by letter; `crestron-av4`, for
 * one, is defined among the own parts in equipmentParts.ts.
 */
export const listedFolders: readonly ListedFolder[] = [
  folder("gear-audio", "Audio", {
    Biamp: `
      dsp-biamp-tesiraforte-avb
    `,
    Danley: `
      danley-axs1k3 danley-axs4k3 danley-d14k2-nd danley-d14k4-dsp danley-d14k4-nd
      danley-d5k4-dsp danley-d5k4-nd danley-d8k4-dsp danley-d8k4-nd danley-dna-10k4-pro
      danley-dna-10k8-pro danley-dna-10k8c danley-dna-20k4-pro danley-dna-20k8-pro
      danley-dna-20k8c danley-dna-3k8-pro danley-dna-3k8c danley-dna-5k4c danley-dna-sc48
      danley-dsa-125x4 danley-os-pwr
    `,
    "Fulcrum Acoustic": `
      fulcrum-driveflex-232 fulcrum-driveflex-412 fulcrum-driveflex-424 fulcrum-driveflex-46
    `,
    LEA: `
      lea-cds-1504 lea-cds-352 lea-cds-354 lea-cds-702 lea-cds-704 lea-connect-122
      lea-connect-122d lea-connect-124 lea-connect-124d lea-connect-1504 lea-connect-1504d
      lea-connect-164 lea-connect-164d lea-connect-168 lea-connect-168d lea-connect-34
      lea-connect-34d lea-connect-352 lea-connect-352-adsp lea-connect-352d
      lea-connect-352d-adsp lea-connect-354 lea-connect-354-adsp lea-connect-354d
      lea-connect-354d-adsp lea-connect-62 lea-connect-62d lea-connect-64 lea-connect-64d
      lea-connect-702 lea-connect-702-adsp lea-connect-702d lea-connect-702d-adsp
      lea-connect-704 lea-connect-704-adsp lea-connect-704d lea-connect-704d-adsp lea-connect-84
      lea-connect-84d lea-connect-88 lea-connect-88d
    `,
    Powersoft: `
      powersoft-duecanali-1604-dsp powersoft-duecanali-1604-dspd powersoft-duecanali-4804-dsp
      powersoft-duecanali-4804-dspd powersoft-duecanali-6404-dsp powersoft-duecanali-6404-dspd
      powersoft-duecanali-804-dsp powersoft-duecanali-804-dspd powersoft-mezzo-322-a
      powersoft-mezzo-322-ad powersoft-mezzo-324-a powersoft-mezzo-324-ad powersoft-mezzo-602-a
      powersoft-mezzo-602-ad powersoft-mezzo-604-a powersoft-mezzo-604-ad
      powersoft-ottocanali-12k4 powersoft-ottocanali-12k4-dspd powersoft-ottocanali-4k4
      powersoft-ottocanali-4k4-dspd powersoft-ottocanali-8k4 powersoft-ottocanali-8k4-dspd
      powersoft-quattrocanali-1204-dsp powersoft-quattrocanali-1204-dspd
      powersoft-quattrocanali-2404-dsp powersoft-quattrocanali-2404-dspd
      powersoft-quattrocanali-4804-dsp powersoft-quattrocanali-4804-dspd
      powersoft-quattrocanali-8804-dsp powersoft-quattrocanali-8804-dspd powersoft-unica-12k4
      powersoft-unica-16k4 powersoft-unica-1k8 powersoft-unica-2k8 powersoft-unica-4k8
      powersoft-unica-5k4 powersoft-unica-8k8 powersoft-unica-9k4
    `,
    "Q-SYS": `
      qsys-cx-q-2k4 qsys-cx-q-4k4 qsys-cx-q-4k8 qsys-cx-q-8k8 qsys-io-8-flex qsys-mp-m40
      qsys-mp-m80 qsys-qio-aes8x8 qsys-qio-l4o qsys-qio-ml2x2 qsys-qio-ml4i qsys-spa-qf-60x4
    `,
  }),
  folder("gear-control", "Control", {
    "Aurora Multimedia": `
      aurora-rxc-1-g2 aurora-rxc-3-g2 aurora-rxc-4-g2 aurora-rxm-1
    `,
    Crestron: `
      crestron-av4 crestron-cp4 crestron-cp4n crestron-mc4 crestron-pro4 crestron-rmc4
    `,
    "Q-SYS": `
      control-qsc-core-nano dsp-qsc-core-110f qsys-core-24f qsys-core-5200 qsys-core-8-flex
      qsys-nv-32-h qsys-qio-gp8x8 qsys-qio-s4
    `,
  }),
  folder("gear-loudspeakers", "Loudspeakers", {
    Danley: `
      danley-cube danley-gh60 danley-go2-8cx danley-j1-94 danley-j2-96 danley-j3-64 danley-j3-94
      danley-j4-31 danley-j5-4015 danley-j6-42 danley-j7-95 danley-j8-94 danley-mini-180
      danley-nano danley-os12cx danley-os15cx danley-os62 danley-os80 danley-sf1 danley-sh-dfa
      danley-sh110 danley-sh25 danley-sh46 danley-sh50 danley-sh60 danley-sh62 danley-sh64
      danley-sh69 danley-sh69ht danley-sh75 danley-sh95 danley-sh95ho danley-sh96 danley-sh96ho
      danley-shmicro danley-shmini danley-sm-lpm danley-sm100 danley-sm100f danley-sm100m
      danley-sm60f danley-sm60m danley-sm80 danley-sm80f danley-sm80m danley-sm90 danley-sm96
    `,
    "Fulcrum Acoustic": `
      fulcrum-ahc2 fulcrum-ahc4 fulcrum-ahs440 fulcrum-ahs460 fulcrum-cc215 fulcrum-cc230
      fulcrum-ccs18 fulcrum-ccx12 fulcrum-ccx15 fulcrum-ccx8 fulcrum-cs118 fulcrum-cs121
      fulcrum-cs212l fulcrum-cs215l fulcrum-cs218l fulcrum-csp118 fulcrum-csp121 fulcrum-cx12
      fulcrum-cx15 fulcrum-cx8 fulcrum-df4 fulcrum-dx12 fulcrum-dx15 fulcrum-dx896 fulcrum-ex8
      fulcrum-fa122 fulcrum-fa282 fulcrum-fh15 fulcrum-fl283t fulcrum-fw15 fulcrum-fx1295
      fulcrum-fx896 fulcrum-gx12 fulcrum-gx15 fulcrum-prophile-l fulcrum-prophile-m
      fulcrum-prophile-p fulcrum-prophile-s fulcrum-rm22 fulcrum-rm25 fulcrum-rm28 fulcrum-rms22
      fulcrum-rx4 fulcrum-rx5 fulcrum-rx6 fulcrum-rx8 fulcrum-sub112 fulcrum-sub115
      fulcrum-sub118 fulcrum-sub215 fulcrum-sub215l fulcrum-sub218l fulcrum-us208 fulcrum-us212
      fulcrum-us221
    `,
    JBL: `
      speaker-jbl-control-26c
    `,
    "Q-SYS": `
      qsys-ac-c4t qsys-ac-c6t qsys-ac-c8t qsys-ac-s4t qsys-ac-s6t qsys-ad-c-sat qsys-ad-c-sub
      qsys-ad-c10t-hpzb qsys-ad-c4t-lpzb qsys-ad-c4t-zb qsys-ad-c6t-hc qsys-ad-c6t-hp
      qsys-ad-c6t-lpzb qsys-ad-c6t-zb qsys-ad-c8t-swzb qsys-ad-c8t-zb qsys-ad-p-halo
      qsys-ad-p-sat qsys-ad-p-sub qsys-ad-p4t qsys-ad-p6t qsys-ad-s-sat qsys-ad-s-sub
      qsys-ad-s10t qsys-ad-s112sw qsys-ad-s12 qsys-ad-s162t qsys-ad-s282h qsys-ad-s28tw
      qsys-ad-s402t qsys-ad-s4t qsys-ad-s5t qsys-ad-s6 qsys-ad-s6t qsys-ad-s802t qsys-ad-s8t
      qsys-nl-c4 qsys-nl-p4 qsys-nl-sb42
    `,
  }),
  folder("gear-network", "Network", {
    Netgear: `
      netgear-m4250-10g2f-poe-p netgear-m4250-10g2xf-poe-p netgear-m4250-10g2xf-poe-pp
      netgear-m4250-12m2xf netgear-m4250-16xf netgear-m4250-26g4f-poe-p
      netgear-m4250-26g4f-poe-pp netgear-m4250-26g4xf-poe-p netgear-m4250-40g8f-poe-p
      netgear-m4250-40g8xf-poe-p netgear-m4250-40g8xf-poe-pp netgear-m4250-8g2xf-poe-p
      netgear-m4250-9g1f-poe-p netgear-m4350-12x12f netgear-m4350-16c netgear-m4350-16m4v
      netgear-m4350-16v4c netgear-m4350-24f4v netgear-m4350-24f4x netgear-m4350-24g4xf
      netgear-m4350-24m4x4v netgear-m4350-24x4v netgear-m4350-24x8f8v netgear-m4350-32f8v
      netgear-m4350-36x4v netgear-m4350-40f4c netgear-m4350-40x4c netgear-m4350-44m4x4v
      netgear-m4350-48g4xf netgear-m4350-8m2v netgear-m4350-8x8f netgear-pr460x netgear-wbe718
      netgear-wbe758
    `,
  }),
  folder("gear-sources", "Sources", {
    Apple: `
      source-apple-tv-4k
    `,
    Generic: `
      source-laptop-usbc
    `,
    OPPO: `
      source-oppo-udp-203
    `,
  }),
  folder("gear-switching", "Switching", {
    "Aurora Multimedia": `
      aurora-asp-42
    `,
    Crestron: `
      switcher-crestron-hd-md4x2 switcher-crestron-hd-md8x8-4k-e
    `,
    Extron: `
      switcher-extron-dxp-88
    `,
  }),
  folder("gear-video", "Video", {
    "Aurora Multimedia": `
      aurora-ipx-tc3-wp aurora-ipx-tc3a aurora-ipx-tc3a-pro aurora-ipx-tc3a-wp3-pro
      aurora-ipx-ts3a-cf-pro aurora-ipx-tx3a-wp2-c aurora-ipx-uc1-ultra aurora-lvr-2g
      aurora-lvr-3g aurora-vlx-tc1-c aurora-vpx-rx1-sdm aurora-vpx-tc1-lt aurora-vpx-tc1-pro
      aurora-vpx-tc1-wp2-pro
    `,
    Crestron: `
      crestron-am-3200-w crestron-dm-nvx-360 crestron-dm-nvx-363 crestron-dm-nvx-384
      crestron-dm-nvx-d20 crestron-dm-nvx-d200 crestron-dm-nvx-d30 crestron-dm-nvx-e20
      crestron-dm-nvx-e30 crestron-dm-nvx-e760
    `,
    "Q-SYS": `
      qsys-nc-110 qsys-nc-12x80 qsys-nc-20x60 qsys-nc-90-g2 qsys-nc-pro15x qsys-nv-21-hu
    `,
  }),
];

/** The groups of a folder are named after the manufacturers. */
function folder(
  id: string,
  label: string,
  idsByManufacturer: Record<string, string>,
): ListedFolder {
  // The name is put in lower case and its spaces become hyphens: `gear-audio` with `Fulcrum
  // Acoustic` gives `gear-audio-fulcrum-acoustic`. Other characters stay, so `Q-SYS` ends in
  // `q-sys`. Two names in one folder that differ only in case, or in a space against a hyphen,
  // would get the same id. Renaming a manufacturer changes the id of its group along with the
  // label.
  const groups = Object.entries(idsByManufacturer).map(([manufacturer, ids]) => ({
    id: `${id}-${manufacturer.toLowerCase().replaceAll(" ", "-")}`,
    label: manufacturer,
    partIds: idList(ids),
  }));
  return { id, label, groups };
}

/**
 * Keeps the order of the text, and repeated ids too; neither sorting nor removal of duplicates
 * takes place.
 */
function idList(text: string): Id[] {
  // Without trim, the line break after the opening backtick and the one before the closing
  // backtick would each add an empty id at the ends. Any run of white space counts as one
  // separator, so indentation does not matter. A blank text still gives one empty id, not an empty
  // list, so a manufacturer needs at least one id.
  return text.trim().split(/\s+/);
}
