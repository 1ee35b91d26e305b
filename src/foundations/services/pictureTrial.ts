import trialScript from "../../assets/pictureTrial.js?raw";
import { newListeners } from "./listeners";

/**
 * A few lines of SVG can name more shapes than could be drawn in a lifetime, and would hang the
 * window. So drawings from outside are tried where they enter: one after the other, in a frame
 * without rights, to which the browser gives a process of its own. The records keep every picture
 * as it came; the window draws what the trial has made of it.
 */

/** By the picture that was tried */
const drawings = new Map<string, string>();
const listeners = newListeners();

/** One clear point */
const BLANK_PICTURE =
  "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";

/** What to draw for a picture of a project, a library or the user's settings. */
export function drawnPicture(dataUrl: string): string {
  return drawings.get(dataUrl) ?? dataUrl;
}

export const onPictureTried = listeners.add;

/**
 * Tries all drawings in a record from outside; until each is through, it is blank. Gives those that
 * stay so.
 */
export function tryPictures(source: object): Promise<Set<string>> {
  const pictures = [...picturesIn(source)].filter((picture) => !isReady(picture));
  for (const picture of pictures) drawings.set(picture, BLANK_PICTURE);
  // Frames may share their process: two trials at a time would spoil each other.
  const trial = lastTrial.then(() => tryInTurn(pictures));
  lastTrial = trial.catch(() => {});
  return trial;
}

let lastTrial: Promise<unknown> = Promise.resolve();

/** The beginning of a sentence for the user */
export function blankPicturesText({ size }: ReadonlySet<string>): string {
  if (size === 1) return "A picture takes too long to draw and stays blank";
  return `${size} pictures take too long to draw and stay blank`;
}

/** The SVG pictures anywhere in a record */
export function picturesIn(holder: object, found = new Set<string>()): Set<string> {
  for (const value of Object.values(holder)) {
    if (typeof value === "object" && value !== null) picturesIn(value, found);
    else if (typeof value === "string" && /^\s*data:image\/svg/i.test(value)) found.add(value);
  }
  return found;
}

/** One that was too slow gets another chance: the machine may have been busy. */
function isReady(picture: string): boolean {
  return (drawings.get(picture) ?? BLANK_PICTURE) !== BLANK_PICTURE;
}

/** Who sends more than these means harm, and each costs its time. */
const MOST_HANGING = 3;

async function tryInTurn(pictures: readonly string[]): Promise<Set<string>> {
  const blank = new Set<string>();
  let frame: HTMLIFrameElement | null = null;
  for (const picture of pictures) {
    if (isReady(picture)) continue;
    if (blank.size < MOST_HANGING) {
      frame ??= await openFrame();
      // Only a page that draws nothing itself, as in tests, can look into such a frame.
      const drawing = frame.contentDocument ? picture : await drawnIn(frame, picture);
      if (drawing !== null) {
        drawings.set(picture, drawing);
        listeners.tell();
        continue;
      }
      // The drawing ends with its frame.
      frame.remove();
      frame = null;
    }
    blank.add(picture);
  }
  frame?.remove();
  return blank;
}

async function openFrame(): Promise<HTMLIFrameElement> {
  const frame = document.createElement("iframe");
  frame.setAttribute("sandbox", "allow-scripts");
  frame.hidden = true;
  frame.srcdoc = `<script>${trialScript}</script>`;
  const opened = new Promise((resolve) => {
    frame.onload = resolve;
  });
  document.body.append(frame);
  if (!frame.contentDocument) await opened;
  return frame;
}

/** Null when it takes too long. A large drawing may take its time, a small one is a trap then. */
function drawnIn(frame: HTMLIFrameElement, picture: string): Promise<string | null> {
  return new Promise((resolve) => {
    const end = (drawing: string | null) => {
      clearTimeout(timer);
      window.removeEventListener("message", hear);
      resolve(drawing);
    };
    const hear = ({ source, data }: MessageEvent) => {
      if (source === frame.contentWindow) end(String(data));
    };
    const timer = setTimeout(end, 2000 + picture.length / 1000, null);
    window.addEventListener("message", hear);
    frame.contentWindow?.postMessage(picture, "*");
  });
}
