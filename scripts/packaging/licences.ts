/** The licence texts of everything that a package holds. */
import { readdirSync, readFileSync } from "node:fs";
import { basename, join } from "node:path";

interface Work {
  name: string;
  licence: string;
}

/**
 * `packageFolders` are those whose code stands in the program. Pictures and typefaces among the
 * sources have their licences beside them.
 */
export function licenceTexts(packageFolders: readonly string[], sources: string): string {
  const works = [...packageFolders.map(licensedPackage), ...licensedSources(sources)];
  works.sort((a, b) => a.name.localeCompare(b.name));
  const head = "Lumora holds works of others. These are their licences.";
  const texts = works.map(({ name, licence }) => `${"─".repeat(80)}\n${name}\n\n${licence.trim()}`);
  return `${[head, ...texts].join("\n\n")}\n`;
}

/** The browser in Electron brings its own list, as a page. */
const isLicence = (file: string) => /^(licen[cs]e|copying)(?!.*\.html$)/i.test(file);

function licensedPackage(folder: string): Work {
  const { name, version, license, author } = JSON.parse(
    readFileSync(join(folder, "package.json"), "utf8"),
  );
  // Parts of a package can be works of others again, with a licence of their own.
  const files = readdirSync(folder, { recursive: true, encoding: "utf8" }).filter(
    (file) => isLicence(basename(file)) && !/(^|[\\/])(node_modules|dist)[\\/]/.test(file),
  );
  const texts = files.map((file) => readFileSync(join(folder, file), "utf8"));
  // Some packages only name their licence.
  const named = license && `${license}, ${author?.name ?? author ?? "its authors"}`;
  const licence = texts.join("\n\n") || named;
  if (!licence) throw new Error(`${name} has no licence: it can't be part of a package.`);
  return { name: `${name} ${version}`, licence };
}

function licensedSources(sources: string): Work[] {
  const files = readdirSync(sources, { recursive: true, encoding: "utf8" });
  const ending = /([/\\.])licen[cs]e(\.txt)?$/i;
  return files
    .filter((file) => ending.test(file))
    .map((file) => ({
      name: `Lumora's ${basename(file.replace(ending, ""))}`,
      licence: readFileSync(join(sources, file), "utf8"),
    }));
}
