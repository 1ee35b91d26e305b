/**
 * Writes the guide as a web site: `npm run guide-site -- FOLDER`. Any server of plain files can show
 * it; what else the folder holds stays.
 */
import { copyFileSync, cpSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { fileURLToPath } from "node:url";
import { escapeAttr, escapeHtml } from "../src/shell/model/guide/guideMarkdown";
import { searchIndex } from "../src/shell/model/guide/guideSearch";
import { type HelpGuide, loadGuide } from "../src/shell/model/guide/help_content";
import { navHtml, shellHtml } from "../src/shell/views/helpPage/help_view";
import { buildPageScript } from "./build.mjs";

const root = fileURLToPath(new URL("..", import.meta.url));
const guideFolder = join(root, "public/help");

/**
 * Loads the guide once and derives pages, search entries and copies from it. Files of the same
 * name are overwritten and nothing is deleted, so a page that has left the guide keeps its old
 * file in the folder.
 */
export async function writeGuideSite(folder: string): Promise<void> {
  const readFile = async (name: string) => readFileSync(join(guideFolder, name), "utf8");
  const guide = await loadGuide(readFile, { source: "site" });
  // Must come before the first write, which fails if the folder is missing.
  mkdirSync(folder, { recursive: true });
  for (const id of guide.pages.keys()) {
    writeFileSync(join(folder, `${id}.html`), sitePage(guide, id));
  }
  // The start page is written twice: under its own id, for links from other pages, and as the page
  // that a server shows for the bare folder.
  writeFileSync(join(folder, "index.html"), sitePage(guide, guide.start));
  writeFileSync(join(folder, "pages.json"), JSON.stringify(searchIndex(guide)));
  cpSync(join(guideFolder, "images"), join(folder, "images"), { recursive: true });
  copyFileSync(join(guideFolder, "help.css"), join(folder, "help.css"));
  copyFileSync(join(root, "src/assets/icon.svg"), join(folder, "icon.svg"));
  await buildPageScript(join(root, "src/shell/views/helpPage/guide_site.ts"), folder, "site.js");
}

function sitePage(guide: HelpGuide, id: string): string {
  // An unknown id gives an empty page rather than an error.
  const { title = "", summary = "", html = "" } = guide.pages.get(id) ?? {};
  // The article goes in as finished HTML; only title and summary are plain text and get escaped
  // below.
  const shell = shellHtml({ nav: navHtml(guide, id, "site"), article: html, footer: "Lumora" });
  return `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <title>${escapeHtml(title)} · Lumora Help</title>
    <meta name="description" content="${escapeAttr(summary)}">
    <meta name="viewport" content="width=device-width">
    <meta name="color-scheme" content="dark">
    <link rel="icon" href="icon.svg">
    <link rel="stylesheet" href="site.css">
    <link rel="stylesheet" href="help.css">
  </head>
  <body data-help-source="site">
    <div id="help-app">${shell}</div>
    <script type="module" src="site.js"></script>
  </body>
</html>
`;
}

// Holds only when this is the script being run, so the test can import it without writing a site.
if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const [folder] = process.argv.slice(2);
  if (!folder) throw new Error("Name the folder that the site goes into.");
  // npm runs scripts in the package's root and keeps the caller's folder in `INIT_CWD`: `out`,
  // asked for from `/home/me`, becomes `/home/me/out`. An absolute path stays as it is.
  const target = resolve(process.env.INIT_CWD ?? ".", folder);
  await writeGuideSite(target);
  console.log(`The guide stands in ${target}.`);
}
