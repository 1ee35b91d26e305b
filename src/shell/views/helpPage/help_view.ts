/*
 * Builds the guide's markup as strings: the frame, the list of pages and the search results.
 * Titles and summaries are plain text and are escaped here. The ids, the help-hit and is-current
 * classes and the data attributes are what the page's scripts look up afterwards, so a change to
 * them must be made on both sides.
 */
import { escapeAttr, escapeHtml } from "../../model/guide/guideMarkdown";
import type { HelpSearchHit } from "../../model/guide/guideSearch";
import type { HelpGuide } from "../../model/guide/help_content";

/** The guide's window: the side bar, and the place where a page is read. Its script fills an empty one. */
export function shellHtml({ nav = "", article = "", footer = "" } = {}): string {
  // The three parts go in as they are, so they must already be HTML.
  return `
<div class="help-drag-strip" aria-hidden="true"></div>
<aside class="help-side">
  <div class="help-brand">Lumora Help</div>
  <input id="helpSearch" type="search" placeholder="Search the guide" aria-label="Search the guide"
    autocomplete="off" spellcheck="false">
  <nav id="helpNav" aria-label="Pages">${nav}</nav>
  <div id="helpResults" aria-label="Search results" role="region" hidden></div>
</aside>
<main class="help-main">
  <div class="help-toolbar">
    <button id="helpBack" type="button" aria-label="Back" disabled>‹</button>
    <button id="helpForward" type="button" aria-label="Forward" disabled>›</button>
  </div>
  <article id="helpArticle" tabindex="-1">${article}</article>
  <footer id="helpFooter">${footer}</footer>
</main>`;
}

export function navHtml(
  guide: HelpGuide,
  currentId: string,
  source: "app" | "site" = "app",
): string {
  const link = (id: string) => {
    // The site has a file for each page, the app one document whose hash names the page: "wires"
    // becomes wires.html or #wires.
    const address = source === "site" ? `${id}.html` : `#${id}`;
    const current = id === currentId;
    return `<a class="help-nav-link${current ? " is-current" : ""}" data-page="${escapeAttr(id)}"
      href="${escapeAttr(address)}"${current ? ' aria-current="page"' : ""}>${escapeHtml(
        guide.pages.get(id)?.title ?? id,
      )}</a>`;
  };
  return guide.sections
    .map(
      ({ title, pages }) => `<div class="help-section">
  <div class="help-section-title">${escapeHtml(title)}</div>
  ${pages.map(link).join("\n  ")}
</div>`,
    )
    .join("\n");
}

export function resultsHtml(hits: readonly HelpSearchHit[]): string {
  // The search box deals with an empty query itself, so this stands for words without a hit.
  if (hits.length === 0) return '<p class="help-empty">No matches.</p>';
  return hits
    .map(({ id, anchor, title, summary }, index) => {
      const place = `data-page="${escapeAttr(id)}"${anchor && ` data-anchor="${anchor}"`}`;
      // The first hit starts out picked, in step with the index 0 that the search box returns to.
      return `<button type="button" class="help-hit${index === 0 ? " is-picked" : ""}" ${place}>
  <span class="help-hit-title">${escapeHtml(title)}</span>
  <span class="help-hit-summary">${escapeHtml(summary)}</span>
</button>`;
    })
    .join("\n");
}
