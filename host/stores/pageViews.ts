/*
 * Keeps the cameras of each project's pages in one JSON file in the user data folder and answers
 * the page's requests to read and write them. Nothing is held in memory: each request reads the
 * file anew, and a write puts the whole file back with the written project at the end. The order
 * of the keys is therefore the record of age, and both limits, on projects and on length, drop
 * entries from the front. Values from the page and from the file are checked in the same way, so a
 * damaged file or a bad camera costs views but raises no error on reading.
 */
import { isAbsolute, join } from "node:path";
import { type Camera, readCameras, validCamera } from "../../src/foundations/model/canvas/camera";
import type { PageCameras } from "../../src/foundations/model/files/bridgeContract";
import { isRecord } from "../../src/foundations/model/files/unknownValues";
import type { RequestRegistry } from "../bridge/requestRegistry";
import type { DesktopPlatform } from "../desktop/desktopShell";
import type { FileSystem } from "../files/atomicWrites";
import { replaceFileUnflushed } from "../files/blockingWrites";

const PAGE_VIEWS_FILENAME = "page-views.json";
const MAX_PROJECTS = 80;
/**
 * Counted in characters of the text, not in bytes. Reading and writing must use the same limit, or
 * a file just written could be read as empty.
 */
const MAX_FILE_CHARS = 2_000_000;

/** Cameras by the path of their project, the one written last at the end. */
interface PageViewStore {
  version: 1;
  projects: Record<string, PageCameras>;
}

const pageViewsPath = (userData: string): string => join(userData, PAGE_VIEWS_FILENAME);

/** A camera whose numbers may stand there as text, as older files hold them; else null. */
export function acceptPageCamera(value: unknown): Camera | null {
  if (!isRecord(value) || !isRecord(value.pan)) return null;
  const { x, y } = value.pan;
  const pan = { x: toNumber(x), y: toNumber(y) };
  // The converted numbers are judged here, so text that is no number, such as "left", ends as
  // null.
  return validCamera({ zoom: toNumber(value.zoom), pan, paneSize: value.paneSize });
}

function acceptPageCameras(value: unknown): PageCameras {
  return readCameras(value, acceptPageCamera);
}

/** What can be read of the file; never fails. */
export function readPageViewStore(fs: FileSystem, file: string): PageViewStore {
  // The last entries are the newest, so slicing from the end keeps those. Relative paths are
  // filtered out afterwards and still count towards the 80.
  const projects = Object.entries(readProjects(fs, file))
    .slice(-MAX_PROJECTS)
    .filter(([path]) => isAbsolute(path))
    .map(([path, cameras]) => [path, acceptPageCameras(cameras)]);
  // Object keys keep the order of insertion unless they look like whole numbers. An absolute path
  // never does, so the order by age survives the way through the object and JSON.
  return { version: 1, projects: Object.fromEntries(projects) };
}

/** The key under which a project stands, which may be another form of its path. */
function projectViewKey(
  store: PageViewStore,
  projectPath: unknown,
  ignoreCase: boolean,
): string | null {
  if (!isAbsolutePath(projectPath)) return null;
  // The exact spelling wins over another form of the same path.
  if (Object.hasOwn(store.projects, projectPath)) return projectPath;
  if (!ignoreCase) return null;
  // Makes C:\Jobs\Hall.lumo and c:/jobs/hall.lumo equal. It serves only for comparing; the stored
  // key keeps its spelling.
  const plain = (path: string) => path.replaceAll("\\", "/").toLowerCase();
  const wanted = plain(projectPath);
  return Object.keys(store.projects).find((path) => plain(path) === wanted) ?? null;
}

export function camerasForProject(
  store: PageViewStore,
  projectPath: unknown,
  ignoreCase: boolean,
): PageCameras {
  const key = projectViewKey(store, projectPath, ignoreCase);
  return (key !== null && store.projects[key]) || {};
}

/** Replaces the project's cameras whole. False for a path that names no project. */
export function writeProjectCameras(
  fs: FileSystem,
  file: string,
  project: { path: unknown; cameras: unknown; ignoreCase: boolean },
): boolean {
  const { path, cameras, ignoreCase } = project;
  if (!isAbsolutePath(path)) return false;
  // Reading, changing and replacing run without an await between them, so two requests in this
  // process can't overwrite each other's change.
  const store = readPageViewStore(fs, file);
  const oldKey = projectViewKey(store, path, ignoreCase);
  // The old entry is taken out even when its spelling is the same. Assigning to the existing key
  // would leave the project at its old place, and it would be dropped too early.
  const others = Object.entries(store.projects).filter(([key]) => key !== oldKey);
  const projects = [...others, [path, acceptPageCameras(cameras)] as const].slice(-MAX_PROJECTS);
  const writeText = () =>
    `${JSON.stringify({ version: 1, projects: Object.fromEntries(projects) })}\n`;
  let body = writeText();
  // A file that is too long would be read as empty, and cost the views of all projects.
  while (body.length > MAX_FILE_CHARS && projects.length > 1) {
    // The front holds the project written longest ago. The one being written stands last and is
    // never removed here.
    projects.shift();
    body = writeText();
  }
  replaceFileUnflushed(fs, file, body, { mode: 0o600 });
  return true;
}

export function registerPageViewRequests(host: {
  requests: RequestRegistry;
  fs: FileSystem;
  userData: string;
  shell: { platform: DesktopPlatform };
}): void {
  const { requests, fs } = host;
  const file = pageViewsPath(host.userData);
  // Linux tells Hall.lumo and hall.lumo apart; on the other platforms they count as one project.
  const ignoreCase = host.shell.platform !== "linux";
  const write = (path: unknown, cameras: unknown) =>
    writeProjectCameras(fs, file, { path, cameras, ignoreCase });

  requests.onRequest("ondrel:readPageViews", {
    answer: (path) => camerasForProject(readPageViewStore(fs, file), path, ignoreCase),
    refuse: () => ({}),
  });
  requests.onRequest("ondrel:writePageViews", { answer: write, refuse: () => false });
  // Takes the same way as the request above, but gives no answer for a refusal.
  requests.onMessage("ondrel:writePageViewsNow", (_sender, path, cameras) => write(path, cameras));
}

function readProjects(fs: FileSystem, file: string): Record<string, unknown> {
  // A missing file, as at the first start, ends here like one that can't be parsed: with no
  // projects.
  try {
    const text = fs.readFileSync(file, "utf8");
    if (text.length > MAX_FILE_CHARS) return {};
    const stored: unknown = JSON.parse(text);
    return isRecord(stored) && isRecord(stored.projects) ? stored.projects : {};
  } catch {
    return {};
  }
}

function toNumber(value: unknown): unknown {
  // Blank text is left as it is, because Number would make it 0 and so a valid position. Other
  // text that is no number becomes NaN.
  return typeof value === "string" && value.trim() !== "" ? Number(value) : value;
}

function isAbsolutePath(path: unknown): path is string {
  return typeof path === "string" && isAbsolute(path);
}
