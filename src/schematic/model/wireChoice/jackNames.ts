/**
 * What the name of a jack says about it. Data sheets call the same thing by few words, but in many
 * languages: each line here has those that stand on English, German, French, Spanish and Italian
 * rear panels.
 */

/** Jacks of a row are filled in this order; those for service are left to the user. */
const tasks = {
  main: /\b(main|master|summe|haupt\w*|principal\w*|principale?s?)\b/,
  plain: /(?:)/,
  /** Beside the main signal: for monitors on stage, recorders and subwoofers */
  side: /\b(aux|alt|2trk|sub|send|hilfs\w*|auxiliar\w*|envoi|envio|mandata)\b/,
  /** Hands on what came in */
  passedOn:
    /\b(link|thru|through|loop|cascade|expansion|durchschleif\w*|kaskade\w*|renvoi|chainage|enlace|cascada|rilancio|cascata)\b/,
  /** For somebody at the device, and not for the next one */
  listening:
    /\b(phones?|headphones?|headset|mobile|monitor|moni|multi.?view\w*|preview|kopfhorer|abhore|casque|ecouteurs?|ecoute|auriculares|cuffi[ae]|ascolto)\b/,
  service:
    /\b(talkback|rta|config|service|mgmt|management|oob|over tp|gegensprech\w*|wartung|verwaltung|konfiguration|gestion|entretien|ordres|gestione|configuracion|configurazione|mantenimiento|manutenzione)\b/,
};
type JackTask = keyof typeof tasks;

const taskOrder = Object.keys(tasks) as JackTask[];

export function jackTask(name: string): JackTask {
  const words = plainWords(name);
  // What a jack is not for weighs more: "Monitor Main L" is no main output.
  return taskOrder.findLast((task) => task !== "plain" && tasks[task].test(words)) ?? "plain";
}

export function jackStanding(name: string): number {
  return taskOrder.indexOf(jackTask(name));
}

export function isInputName(name: string): boolean {
  return /\b(in|input|eingang|entree|entrada|ingresso)\b/.test(plainWords(name));
}

/** For memory sticks and remote controls */
export function isStorageName(name: string): boolean {
  return /\b(memory|drive|remote|speicher|memoire|memoria)\b/.test(plainWords(name));
}

/** The way to the internet */
export function isWanName(name: string): boolean {
  return /\b(wan|internet)\b/.test(plainWords(name)) && !/\blan\b/.test(plainWords(name));
}

/** The second one of two networks that carry the same */
export function isSpareName(name: string): boolean {
  return /\b(secondary|sekundar|secondaire|secundari[oa]|secondari[oa])\b/.test(plainWords(name));
}

const left = /\b(f?l|left|links|gauche|izquierd[oa]|izq|sinistr[oa]|sx)\b/;
const right = /\b(f?r|right|rechts|droite?|derech[oa]|der|destr[oa]|dx)\b/;

export function stereoSide(name: string): "left" | "right" | undefined {
  const words = plainWords(name);
  if (left.test(words)) return "left";
  return right.test(words) ? "right" : undefined;
}

/** What the name says beside the kind of plug: jacks of one channel differ in nothing else. */
const plugWords =
  /\b(xlr|trs|ts|rca|cinch|klinke|jack|phono|post|terminal|klemme|1\/4( in)?|bal|unbal|(un)?balanced|(a|un)?symmetrisch|(a)?symetrique|mic|line)\b/g;

export function channelName(name: string): string {
  return plainWords(name)
    .replace(/\([^()]*\)/g, "")
    .replace(plugWords, "")
    .replace(/[\s/]+/g, " ")
    .trim();
}

/** "LAN" for "LAN 2 (PoE+)" and "LAN 2.5G": what a row of jacks has in common */
export function rowName(name: string): string {
  return plainWords(name)
    .replace(/\([^()]*\)/g, "")
    .replace(/[\d.]+g?\b/g, "")
    .trim();
}

/** Lower case without accents, so that "Écran" and "ECRAN" read alike. */
function plainWords(name: string): string {
  return name
    .normalize("NFD")
    .replace(/\p{Diacritic}/gu, "")
    .toLowerCase();
}
