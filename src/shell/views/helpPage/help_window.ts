import icon from "../../../assets/icon.svg";
import type { HelpBridge } from "../../../foundations/model/files/bridgeContract";
import "../../../foundations/views/look.css";
import { isMacPlatform, letterOf } from "../../../foundations/model/editing/keyboard";
import { errorText } from "../../../foundations/model/text/errorText";
import { type HelpSearchEntry, searchIndex } from "../../model/guide/guideSearch";
import { type HelpGuide, loadGuide, parseHash } from "../../model/guide/help_content";
import { attachSearchBox } from "./guideSearchBox";
import { navHtml, shellHtml } from "./help_view";

declare global {
  interface Window {
    /** Missing in a plain browser, where the guide reads the same. */
    lumoraHelp?: HelpBridge;
  }
}

interface Place {
  page: string;
  anchor: string;
}

const bridge = window.lumoraHelp;
let guide: HelpGuide | null = null;
let searchEntries: HelpSearchEntry[] = [];
/** The places visited, and which of them is shown */
let trail: Place[] = [];
let trailAt = -1;

if (usesMacDragStrip(document.body.dataset.helpSource)) {
  document.body.classList.add("is-mac");
}
// A plain browser has no way from here to the program's window.
document.body.classList.toggle("is-alone", !bridge);
document.head.append(Object.assign(document.createElement("link"), { rel: "icon", href: icon }));
element("help-app").innerHTML = shellHtml();
const searchBox = element<HTMLInputElement>("helpSearch");
const nav = element("helpNav");
const article = element("helpArticle");
const back = element<HTMLButtonElement>("helpBack");
const forward = element<HTMLButtonElement>("helpForward");

const endSearch = attachSearchBox({ entries: () => searchEntries, open: go });
back.addEventListener("click", () => step(-1));
forward.addEventListener("click", () => step(1));
document.addEventListener("keydown", onPageKey);
document.addEventListener("click", onClick);

void showVersion();
const opened = openGuide();
// Heard from the start: the host may send the guide elsewhere while it still loads.
bridge?.onNavigate((fragment) => void opened.then(() => go(parseHash(fragment))));
// A plain browser sends an open guide elsewhere by its address alone.
if (!bridge) window.addEventListener("hashchange", () => go(parseHash(location.hash)));

async function openGuide(): Promise<void> {
  try {
    guide = await loadGuide(readGuideFile);
    searchEntries = searchIndex(guide);
    go(parseHash(location.hash));
  } catch (error) {
    article.textContent = errorText(error, "The guide could not be opened.");
  }
}

/** The guide's files stand beside this page. */
async function readGuideFile(name: string): Promise<string> {
  const answer = await fetch(new URL(name, document.baseURI));
  if (!answer.ok) throw new Error(`Missing ${name}`);
  return answer.text();
}

/** The guide is worth reading without it, so nothing waits for the version. */
async function showVersion(): Promise<void> {
  const footer = element("helpFooter");
  footer.textContent = "Lumora";
  const info = await bridge?.info().catch(() => null);
  if (info?.version) footer.textContent = `Lumora ${info.version}`;
}

// ── Pages and the trail behind them ──────────────────────────────────────────

/** Shows a page; one that the guide doesn't have leads to its start. */
function go(place: Place): void {
  if (!guide) return;
  const page = guide.pages.has(place.page) ? place.page : guide.start;
  const next = { page, anchor: place.anchor };
  trail = trail.slice(0, trailAt + 1);
  const current = trail[trailAt];
  if (current?.page !== next.page || current.anchor !== next.anchor) trail.push(next);
  trailAt = trail.length - 1;
  show(next);
}

function step(by: -1 | 1): void {
  const place = trail[trailAt + by];
  if (!place) return;
  trailAt += by;
  show(place);
}

function show({ page, anchor }: Place): void {
  if (!guide) return;
  history.replaceState(null, "", anchor ? `#${page}/${anchor}` : `#${page}`);
  endSearch();
  nav.innerHTML = navHtml(guide, page);
  nav.querySelector(".is-current")?.scrollIntoView({ block: "nearest" });
  article.innerHTML = guide.pages.get(page)?.html ?? "";
  // The keys that scroll belong to the text that was just opened.
  article.focus({ preventScroll: true });
  const heading = anchor && document.getElementById(anchor);
  if (heading && article.contains(heading)) heading.scrollIntoView();
  else article.scrollTop = 0;
  back.disabled = trailAt <= 0;
  forward.disabled = trailAt >= trail.length - 1;
  bridge?.at(page);
}

// ── Keys and clicks of the whole page ────────────────────────────────────────

function onPageKey(event: KeyboardEvent): void {
  if (!event.metaKey && !event.ctrlKey) return;
  const commands: Record<string, () => void> = {
    f: () => {
      searchBox.focus();
      searchBox.select();
    },
    "[": () => step(-1),
    "]": () => step(1),
  };
  const command = commands[letterOf(event)?.toLowerCase() ?? event.key];
  if (!command) return;
  event.preventDefault();
  command();
}

function onClick(event: MouseEvent): void {
  const control = (event.target as Element).closest<HTMLElement>(".help-show, a");
  if (!control) return;
  const address = control.getAttribute("href");
  // Links that lead out of the guide are followed: the host opens them in the system's browser.
  if (address !== null && !address.startsWith("#")) return;
  event.preventDefault();
  if (address !== null) go(parseHash(address));
  else showInApp(control);
}

function showInApp({ dataset }: HTMLElement): void {
  bridge?.show(dataset.showMode ?? "", dataset.showTarget ?? "", dataset.showLabel ?? "");
}

/** On macOS the program's windows have no title bar: a strip at the top moves them. */
function usesMacDragStrip(source: string | undefined): boolean {
  return source === "app" && isMacPlatform();
}

function element<Type extends HTMLElement = HTMLElement>(id: string): Type {
  return document.getElementById(id) as Type;
}
