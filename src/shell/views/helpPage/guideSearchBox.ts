/*
 * Turns typing into a list of hits that takes the navigation's place, and hands the chosen hit to
 * the caller. The three elements are looked up once, on attaching, so the markup must be in the
 * document by then. Entries are asked for again on each input event, so an index that loads late
 * serves the next keystroke.
 */
import { clamp } from "../../../foundations/model/geometry/clamp";
import { type HelpSearchEntry, search } from "../../model/guide/guideSearch";
import { resultsHtml } from "./help_view";

const SEARCH_LIMIT = 12;

interface SearchBoxParts {
  entries(): readonly HelpSearchEntry[];
  open(place: { page: string; anchor: string }): void;
}

/**
 * The search box above the list of pages, whose place the results take while it holds a word. Gives
 * the function that ends a search.
 */
export function attachSearchBox({ entries, open }: SearchBoxParts): () => void {
  const box = document.getElementById("helpSearch") as HTMLInputElement;
  const nav = document.getElementById("helpNav") as HTMLElement;
  const results = document.getElementById("helpResults") as HTMLElement;
  let picked = 0;

  const hitButtons = () => [...results.querySelectorAll<HTMLElement>(".help-hit")];
  const openHit = ({ dataset }: HTMLElement) =>
    open({ page: dataset.page ?? "", anchor: dataset.anchor ?? "" });

  function showResults(html: string | null): void {
    nav.hidden = html !== null;
    results.hidden = html === null;
    results.innerHTML = html ?? "";
    // The first hit comes already marked from resultsHtml, so index and class agree after each
    // redraw.
    picked = 0;
  }

  function movePick(by: -1 | 1): void {
    const hits = hitButtons();
    if (hits.length === 0) return;
    // Stops at the ends instead of wrapping: with 2 hits, Down from 1 gives clamp(2, 0, 1) = 1.
    picked = clamp(picked + by, 0, hits.length - 1);
    hits.forEach((hit, index) => {
      hit.classList.toggle("is-picked", index === picked);
    });
    hits[picked]?.scrollIntoView({ block: "nearest" });
  }

  function endSearch(): void {
    box.value = "";
    showResults(null);
  }

  box.addEventListener("input", () => {
    const isEmpty = box.value.trim() === "";
    showResults(isEmpty ? null : resultsHtml(search(entries(), box.value, SEARCH_LIMIT)));
  });
  box.addEventListener("keydown", (event) => {
    switch (event.key) {
      case "Escape":
        endSearch();
        break;
      case "ArrowDown":
      case "ArrowUp":
        // Keeps the arrows from moving the caret in the box.
        event.preventDefault();
        movePick(event.key === "ArrowDown" ? 1 : -1);
        break;
      case "Enter": {
        event.preventDefault();
        const hits = hitButtons();
        const hit = hits[picked] ?? hits[0];
        if (hit) openHit(hit);
      }
    }
  });
  results.addEventListener("click", (event) => {
    // A press may land on a span inside the button, so the hit is sought upwards.
    const hit = (event.target as Element).closest<HTMLElement>(".help-hit");
    if (hit) openHit(hit);
  });
  return endSearch;
}
