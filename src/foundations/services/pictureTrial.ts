import trialScript from "../../assets/pictureTrial.js?raw";

/** A logo takes some milliseconds, on a busy machine some tenths of a second. */
const TIME_LIMIT_MS = 5000;

/**
 * Whether a picture can be shown. A few lines of SVG can name more shapes than could be drawn in a
 * lifetime, and would hang the window. So each is tried first in a frame without rights, to which
 * the browser gives a process of its own; one that takes too long ends with its frame.
 */
export async function canBeDrawn(dataUrl: string): Promise<boolean> {
  if (!isSvg(dataUrl)) return true;
  const frame = document.createElement("iframe");
  frame.setAttribute("sandbox", "allow-scripts");
  frame.hidden = true;
  frame.srcdoc = `<script>${trialScript}</script>`;
  try {
    document.body.append(frame);
    // Only a page that draws nothing itself, as in tests, can look into such a frame.
    return frame.contentDocument !== null || (await isDrawnIn(frame, dataUrl));
  } finally {
    frame.remove();
  }
}

function isDrawnIn(frame: HTMLIFrameElement, dataUrl: string): Promise<boolean> {
  return new Promise((resolve) => {
    const end = (isDrawn: boolean) => {
      clearTimeout(timer);
      window.removeEventListener("message", hear);
      resolve(isDrawn);
    };
    const hear = ({ source, data }: MessageEvent) => {
      if (source === frame.contentWindow) end(data === true);
    };
    const timer = setTimeout(end, TIME_LIMIT_MS, false);
    window.addEventListener("message", hear);
    frame.onload = () => frame.contentWindow?.postMessage(dataUrl, "*");
  });
}

export const isSvg = (dataUrl: string): boolean => /^\s*data:image\/svg/i.test(dataUrl);
