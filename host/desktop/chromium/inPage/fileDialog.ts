/*
 * Draws the page of a file dialog and runs it from the first listing to the answer. The page reads
 * no folder itself: it asks the host for each listing, and sends a chosen or typed path to the
 * host, whose verdict decides whether to enter a folder, finish, show a refusal or ask about
 * replacing. The current listing and the selected index are shared by the rows, the keys and the
 * confirm button, and change together whenever a folder is shown. The dialog ends with a notice to
 * the host that carries a path or null.
 */
import type { BridgeTransport } from "../../../bridge/drawingPageBridge";
import type { DialogContent, DialogRequests } from "../dialogMessages";
import type { FolderEntry, FolderListing } from "../folderListing";
import { element } from "./elements";

type FileChoice = Extract<DialogContent, { kind: "file" }>;

/** The folder in which the user chose a file last; kept by the page between runs. */
const LAST_FOLDER = "lumora.dialog.folder";

/**
 * Lists a folder and takes a choice from it, or a path typed in full. Everything works from the
 * keyboard: letters find an entry, Enter opens it, Backspace leads up, "/" and "~" begin a path.
 */
export function drawFileDialog(content: FileChoice, transport: BridgeTransport): void {
  new FileDialog(content, transport).start();
}

/**
 * The fields only create the elements; start fills them, puts them into the page and asks for the
 * first folder, so it is to be called once.
 */
class FileDialog {
  private readonly isSaving: boolean;
  private listing: FolderListing = { folder: "", parent: null, entries: [] };
  /**
   * An index into the entries of the listing, and equally into the drawn rows; -1 when nothing is
   * selected.
   */
  private selected = -1;
  /** Counts the folders asked for: a slow one must not replace the one that was chosen after it. */
  private lastAsked = 0;
  /**
   * The letters typed so far and the time of the last one, in milliseconds.
   */
  private typed = { text: "", at: 0 };

  private readonly pathField = element("input", "field", {
    "aria-label": "Folder",
    spellcheck: "false",
  });
  private readonly upButton = element("button", "button quiet", { title: "Folder above" }, "↑");
  private readonly folderButton = element("button", "button quiet", {}, "New Folder");
  private readonly places = element("nav", "places", { "aria-label": "Places" });
  private readonly list = element("div", "list", {
    role: "listbox",
    "aria-label": "Files",
    tabindex: "0",
  });
  private readonly nameField = element("input", "field", { id: "name", spellcheck: "false" });
  private readonly filterField = element("select", "field", { "aria-label": "Kind of file" });
  private readonly notice = element("p", "notice", { role: "alert" });
  private readonly confirmButton: HTMLButtonElement;
  /**
   * One element serves both questions, the new folder's name and the replacing of a file; its
   * content is exchanged each time.
   */
  private readonly question = element("dialog", "box");

  constructor(
    private readonly content: FileChoice,
    private readonly transport: BridgeTransport,
  ) {
    this.isSaving = content.purpose === "save";
    this.confirmButton = element("button", "button primary", {}, this.isSaving ? "Save" : "Open");
  }

  start(): void {
    const { title, filters, name, folder, home, places } = this.content;
    document.title = title;
    this.nameField.value = name;
    // The value of an option is its place in the filter list, which goes back to the host as the
    // filter's index.
    this.filterField.append(
      ...filters.map((filter, index) =>
        element("option", "", { value: String(index) }, filter.name),
      ),
    );
    this.places.append(
      ...places.map((place) => {
        const button = element("button", "row", { title: place.path }, place.name);
        button.addEventListener("click", () => void this.enter(place.path));
        return button;
      }),
    );
    const cancel = element("button", "button", {}, "Cancel");
    cancel.addEventListener("click", () => this.settle(null));
    document.body.append(
      element(
        "main",
        "files",
        {},
        element(
          "div",
          "top",
          {},
          this.upButton,
          this.pathField,
          ...(this.isSaving ? [this.folderButton] : []),
        ),
        this.places,
        this.list,
        element(
          "div",
          "bottom",
          {},
          ...(this.isSaving
            ? [element("label", "label", { for: "name" }, "Name"), this.nameField]
            : [this.filterField]),
          this.notice,
          element("div", "buttons", {}, cancel, this.confirmButton),
        ),
      ),
      this.question,
    );
    this.listen();
    // The host's folder comes first, then the one used last, then home. Home is also the way out
    // if that folder can't be read, for instance because it was deleted since. The focus waits for
    // the listing to arrive.
    void this.show(folder ?? localStorage.getItem(LAST_FOLDER) ?? home, home).then(() => {
      if (!this.isSaving) this.list.focus();
      else this.selectNameWithoutEnding();
    });
  }

  private listen(): void {
    this.upButton.addEventListener("click", () => this.goUp());
    this.folderButton.addEventListener("click", () => this.askFolderName());
    this.confirmButton.addEventListener("click", () => this.confirm());
    // The host does the filtering, so another filter means asking for the same folder again.
    this.filterField.addEventListener("change", () => void this.show(this.listing.folder));
    this.list.addEventListener("keydown", (event) => this.listKey(event));
    // A file's path typed here ends the dialog just as a choice from the list does; a folder's
    // path is entered.
    this.pathField.addEventListener("keydown", (event) => {
      if (event.key === "Enter") void this.choose(this.pathField.value);
    });
    this.nameField.addEventListener("keydown", (event) => {
      if (event.key === "Enter") this.confirm();
    });
    addEventListener("keydown", (event) => {
      // The open question takes Escape for itself. Without this line, the same key press would
      // dismiss the whole dialog as well.
      if (this.question.open) return;
      if (event.key === "Escape") this.settle(null);
      const hasMod = event.ctrlKey || event.metaKey;
      if (hasMod && event.key.toLowerCase() === "l") this.pathField.select();
      if (event.altKey && event.key === "ArrowUp") this.goUp();
    });
  }

  /** Goes on in the folder that the user named. */
  private async enter(folder: string): Promise<void> {
    await this.show(folder);
    this.list.focus();
  }

  /** Shows a folder, or the other one when it can't be read. */
  private async show(folder: string, otherwise?: string): Promise<void> {
    this.lastAsked += 1;
    const asked = this.lastAsked;
    const listing = await this.request("list", folder, this.filterIndex());
    // If folder 4 answers after folder 5 was asked for, 4 no longer equals the counter and its
    // listing is dropped.
    if (asked !== this.lastAsked) return;
    // The second call gets no way out of its own, so an unreadable home shows its error instead of
    // being asked for endlessly.
    if (listing.error && otherwise) return this.show(otherwise);
    // Read before the listing is replaced. Going up from "/work/plans" to "/work", the entry
    // "plans" joins to the folder just left and is selected.
    const cameFrom = this.listing.folder;
    this.listing = listing;
    this.pathField.value = listing.folder;
    this.notice.textContent = listing.error ?? "";
    this.upButton.disabled = listing.parent === null;
    const rows = listing.entries.map((entry, index) => this.row(entry, index));
    const empty = element("p", "empty", {}, "Nothing here to show.");
    // An unreadable folder leaves the list blank, because the notice already gives the reason.
    this.list.replaceChildren(...(rows.length > 0 || listing.error ? rows : [empty]));
    // On the way up, the folder just left stays in hand.
    const left = listing.entries.findIndex(({ name }) => joined(listing.folder, name) === cameFrom);
    // When saving, nothing is selected at first: a selected folder would catch an Enter in the
    // list that is meant for the name.
    this.select(left >= 0 ? left : listing.entries.length > 0 && !this.isSaving ? 0 : -1);
  }

  /**
   * One click selects, and when saving also takes over the name of a file. A double click sends
   * the full path through the same check as a typed one.
   */
  private row(entry: FolderEntry, index: number): HTMLElement {
    const changed = entry.changedAt === null ? "" : dateText(entry.changedAt);
    const row = element(
      "div",
      entry.isFolder ? "row folder" : "row file",
      { role: "option", id: `entry-${index}` },
      element("span", "icon", { "aria-hidden": "true" }),
      element("span", "name", {}, entry.name),
      element("span", "changed", {}, changed),
    );
    row.addEventListener("click", () => {
      this.select(index);
      if (this.isSaving && !entry.isFolder) this.nameField.value = entry.name;
    });
    row.addEventListener(
      "dblclick",
      () => void this.choose(joined(this.listing.folder, entry.name)),
    );
    return row;
  }

  /**
   * Expects -1 or an index within the rows. The focus stays on the list itself, and
   * aria-activedescendant points to the row by the id it was given when drawn.
   */
  private select(index: number): void {
    const rows = [...this.list.querySelectorAll<HTMLElement>(".row")];
    this.selected = index;
    for (const [at, row] of rows.entries()) row.setAttribute("aria-selected", String(at === index));
    if (index >= 0) this.list.setAttribute("aria-activedescendant", `entry-${index}`);
    rows[index]?.scrollIntoView({ block: "nearest" });
  }

  private listKey(event: KeyboardEvent): void {
    const last = this.listing.entries.length - 1;
    // At least 1, so that the page keys move even in a very low list. A height of 280 gives 280 /
    // 28 - 1 = 9 rows.
    const page = Math.max(1, Math.floor(this.list.clientHeight / 28) - 1);
    // These targets may lie beyond either end and are brought back into range below. In an empty
    // list the last index is -1, and the limits then give -1, so nothing is selected.
    const moves: Record<string, number> = {
      ArrowDown: this.selected + 1,
      ArrowUp: this.selected - 1,
      PageDown: this.selected + page,
      PageUp: this.selected - page,
      Home: 0,
      End: last,
    };
    const target = moves[event.key];
    // Combinations are left to the page's own handler and the browser; otherwise Alt with the up
    // arrow would move the selection as well as lead up.
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    if (target !== undefined) this.select(Math.min(last, Math.max(0, target)));
    else if (event.key === "Enter") this.confirm();
    else if (event.key === "Backspace") this.goUp();
    else if (event.key === "/" || event.key === "~") {
      // The character is put in by hand, and the default of the key is prevented below, or it
      // would appear a second time in the newly focused field.
      this.pathField.value = event.key;
      this.pathField.focus();
    } else if (event.key.length === 1) this.findByLetters(event.key);
    else return;
    // Reached only by keys that were used here; Tab, for one, returns before it and keeps its
    // usual effect.
    event.preventDefault();
  }

  /** Letters typed in a row look for a name that begins with all of them. */
  private findByLetters(letter: string): void {
    const now = Date.now();
    // "h" and then "a" within a second looks for "ha"; after a longer pause it looks for "a"
    // alone. The second counts from the latest letter, and a search that finds nothing leaves the
    // selection as it is.
    const text = (now - this.typed.at < 1000 ? this.typed.text : "") + letter.toLowerCase();
    this.typed = { text, at: now };
    const found = this.listing.entries.findIndex(({ name }) => name.toLowerCase().startsWith(text));
    if (found >= 0) this.select(found);
  }

  /**
   * Serves the confirm button as well as Enter. With the button pressed, the list no longer has
   * the focus, so saving goes by the name field even if a folder is selected. An empty name only
   * moves the focus there.
   */
  private confirm(): void {
    const entry = this.listing.entries[this.selected];
    // Enter on a folder in the list goes into it, also while a name waits to be saved.
    if (entry?.isFolder && (!this.isSaving || document.activeElement === this.list)) {
      void this.show(joined(this.listing.folder, entry.name));
    } else if (this.isSaving) {
      if (this.nameField.value.trim()) void this.choose(this.nameField.value);
      else this.nameField.focus();
    } else if (entry) {
      void this.choose(joined(this.listing.folder, entry.name));
    }
  }

  /**
   * The text may be a bare name, a relative path or a full one; the host resolves it against the
   * folder shown.
   */
  private async choose(text: string): Promise<void> {
    const found = await this.request("examine", text, this.listing.folder, this.filterIndex());
    if (found.is === "folder") await this.enter(found.path);
    else if (found.is === "chosen") this.settle(found.path);
    else if (found.is === "refused") this.notice.textContent = found.reason;
    else {
      const detail = element("p", "detail", {}, "Replacing it overwrites what it holds.");
      this.ask(`“${found.name}” already exists.`, detail, {
        label: "Replace",
        // The host's path is used, not the text as typed, because the host may have added the
        // extension: "Hall" can come back as "/work/Hall.lumo".
        run: () => this.settle(found.path),
      });
    }
  }

  private goUp(): void {
    // The button is disabled at the top of a drive, but the keys still lead here.
    if (this.listing.parent !== null) void this.show(this.listing.parent);
  }

  private askFolderName(): void {
    const field = element("input", "field", { "aria-label": "Name of the new folder" });
    field.value = "New Folder";
    // A folder that was made is entered at once, so that the file is saved inside it. A refusal
    // appears in the notice, and the folder shown stays.
    const create = async () => {
      const made = await this.request("createFolder", this.listing.folder, field.value);
      if (made.path) await this.show(made.path);
      else this.notice.textContent = made.error ?? "";
      this.nameField.focus();
    };
    this.ask("New folder", field, { label: "Create", run: () => void create() });
    // Comes after the question is shown, since the field is in the page only from then on.
    field.select();
  }

  /** The focus starts in the question's field, or else on the harmless answer. */
  private ask(
    heading: string,
    detail: HTMLElement,
    action: { label: string; run: () => void },
  ): void {
    // The type keeps this button from submitting the form, which would run the action.
    const cancel = element("button", "button", { type: "button" }, "Cancel");
    cancel.addEventListener("click", () => this.question.close());
    const form = element(
      "form",
      "",
      { method: "dialog" },
      element("h1", "heading", {}, heading),
      detail,
      element("div", "buttons", {}, cancel, element("button", "button primary", {}, action.label)),
    );
    // The form's "dialog" method closes the question once it is submitted, by the button or by
    // Enter in a field; the action needn't close it.
    form.addEventListener("submit", action.run);
    this.question.replaceChildren(form);
    // Opening focuses the first element that can take the focus. That is the field if the detail
    // is one; otherwise it is Cancel, which is why Cancel stands before the action.
    this.question.showModal();
  }

  private selectNameWithoutEnding(): void {
    const { value } = this.nameField;
    const dot = value.lastIndexOf(".");
    this.nameField.focus();
    // "Hall.lumo" gets its first four characters selected, so typing replaces the name and keeps
    // the ending. Without a dot, or with only a leading one, everything is selected.
    this.nameField.setSelectionRange(0, dot > 0 ? dot : value.length);
  }

  private filterIndex(): number {
    // The kind of file is not offered when saving, so the first filter holds.
    return this.isSaving ? 0 : Number(this.filterField.value);
  }

  private settle(path: string | null): void {
    // "/work/Hall.lumo" leaves "/work/" for the next run, while a dismissal keeps the old folder.
    // It is stored before the notice is sent, because the host destroys the window on receiving
    // it.
    if (path !== null) localStorage.setItem(LAST_FOLDER, path.replace(/[^/\\]+$/, ""));
    this.transport.send("dialog:settle", path);
  }

  /**
   * Ties each request's name to its values and answer. The host registers its handlers under the
   * same prefix, so a name changed on one side must change on the other.
   */
  private request<Name extends keyof DialogRequests>(
    name: Name,
    ...values: Parameters<DialogRequests[Name]>
  ): Promise<ReturnType<DialogRequests[Name]>> {
    return this.transport.request(`dialog:${name}`, ...values) as Promise<
      ReturnType<DialogRequests[Name]>
    >;
  }
}

function joined(folder: string, name: string): string {
  // The separator is read off the folder itself: "C:\" and "Plans" give "C:\Plans", "/work" and
  // "Plans" give "/work/Plans". A drive's top already ends in one and gets no second.
  const separator = folder.includes("\\") ? "\\" : "/";
  return folder.endsWith(separator) ? folder + name : folder + separator + name;
}

function dateText(time: number): string {
  const date = new Date(time);
  // Compares calendar days in local time, so a file changed late yesterday evening shows its date,
  // not an hour.
  const isToday = date.toDateString() === new Date().toDateString();
  return isToday
    ? `Today, ${date.toLocaleTimeString([], { hour: "2-digit", minute: "2-digit" })}`
    : date.toLocaleDateString([], { year: "numeric", month: "short", day: "numeric" });
}
