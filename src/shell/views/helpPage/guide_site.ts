/** The script of the guide's public site: each page is a file of its own, and only the search runs. */
import "../../../foundations/views/look.css";
import type { HelpSearchEntry } from "../../model/guide/guideSearch";
import { attachSearchBox } from "./guideSearchBox";

let entries: readonly HelpSearchEntry[] = [];
attachSearchBox({
  entries: () => entries,
  open({ page, anchor }) {
    location.href = `${page}.html${anchor && `#${anchor}`}`;
  },
});
document.querySelector(".is-current")?.scrollIntoView({ block: "nearest" });
void fetch("pages.json").then(async (answer) => {
  entries = await answer.json();
});
