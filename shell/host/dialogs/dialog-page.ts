import type { Background } from "../browser";
import type { FolderListing, ListedEntry, Question } from "./question";

/** Returns the HTML of a dialog window. */
export function dialogDocument(question: Question, { color, isDark }: Background): string {
  const data = JSON.stringify(question).replaceAll("<", "\\u003c");
  const title = question.title.replaceAll("&", "&amp;").replaceAll("<", "&lt;");
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>${title}</title>
<style>
  :root { color-scheme: ${isDark ? "dark" : "light"}; font: 14px/1.45 system-ui, sans-serif; --line: color-mix(in srgb, CanvasText 22%, transparent); }
  body { margin: 0; height: 100vh; box-sizing: border-box; padding: 16px; display: flex; flex-direction: column; gap: 12px; background: color-mix(in srgb, ${color}, CanvasText 7%); border: 1px solid var(--line); }
  h1 { margin: 0; font-size: 16px; font-weight: 600; }
  p { margin: 0; flex: 1; overflow: auto; opacity: 0.8; white-space: pre-wrap; overflow-wrap: anywhere; }
  input, button { font: inherit; color: inherit; min-height: 32px; border: 1px solid transparent; border-radius: 8px; box-sizing: border-box; }
  input { width: 100%; padding: 0 10px; background: ${color}; border-color: var(--line); }
  button { padding: 0 14px; background: color-mix(in srgb, CanvasText 10%, transparent); cursor: pointer; }
  button:hover { background: color-mix(in srgb, CanvasText 16%, transparent); }
  button.usual { background: CanvasText; color: Canvas; }
  :focus-visible { outline: 2px solid CanvasText; outline-offset: 1px; }
  ul { flex: 1; margin: 0; padding: 4px; overflow: auto; list-style: none; background: ${color}; border: 1px solid var(--line); border-radius: 8px; }
  li button { width: 100%; text-align: start; background: none; }
  li button.folder::after { content: "›"; float: inline-end; opacity: 0.6; }
  li button[aria-pressed=true] { background: color-mix(in srgb, CanvasText 16%, transparent); font-weight: 500; }
  footer { display: flex; align-items: center; justify-content: flex-end; gap: 8px; }
  footer .aside { margin-inline-end: auto; }
  [role=alert]:empty { display: none; }
  /* In a contrast theme, the browser removes fills, and draws a backplate in the page's colour behind texts. */
  @media (forced-colors: active) {
    button.usual, li button[aria-pressed=true] { forced-color-adjust: none; }
    li button[aria-pressed=true] { background: Highlight; color: HighlightText; }
  }
</style>
<body></body>
<script>(${runDialog})(${data})</script>
</html>`;
}

/** Serialised into the dialog's page, so it must not reference anything else in this module. */
function runDialog(question: Question): void {
  let isArmed = question.kind !== "buttons";
  window.addEventListener("keydown", (event) => {
    // Ignore key repeats: the key that opened the dialog may still be held down, and must not press a button.
    if (event.repeat && event.target instanceof HTMLButtonElement) event.preventDefault();
    if (event.key === "Escape" && isArmed) void post("cancel");
  });
  if (question.kind === "buttons") renderMessageBox(question);
  else renderPathPicker(question);

  /**
   * The dialog can take the focus while the user is typing or clicking, so it accepts no answer until they have pressed
   * no key for half a second.
   */
  function renderMessageBox({ message, detail, buttons }: Extract<Question, { kind: "buttons" }>): void {
    const footer = element("footer");
    for (const label of buttons) footer.prepend(button(label, () => post("answer", label)));
    document.body.append(element("h1", message), element("p", detail), footer);
    const usual = footer.lastElementChild;
    usual?.classList.add("usual");
    const buttonElements = footer.querySelectorAll("button");
    for (const one of buttonElements) one.disabled = true;
    let timer: number | undefined;
    const restartDelay = () => {
      if (isArmed) return;
      clearTimeout(timer);
      timer = window.setTimeout(enableButtons, 500);
    };
    const enableButtons = () => {
      isArmed = true;
      for (const one of buttonElements) one.disabled = false;
      if (usual instanceof HTMLElement) usual.focus();
    };
    window.addEventListener("keydown", restartDelay);
    // Start at the first frame, because the page can load before its window is visible.
    requestAnimationFrame(restartDelay);
  }

  function renderPathPicker(place: Exclude<Question, { kind: "buttons" }>): void {
    // In an input method, Enter and Escape pick or drop a candidate. They must not save, create or close anything.
    window.addEventListener(
      "keydown",
      (event) => {
        if (event.isComposing || event.keyCode === 229) event.stopPropagation();
      },
      true,
    );
    const path = field("Folder", place.start);
    const folders = element("ul");
    const name = field("File name", place.kind === "save" ? place.name : "");
    const error = element("div");
    error.role = "alert";
    const choose = button(place.kind === "folder" ? place.accept : { save: "Save", open: "Open" }[place.kind], () =>
      submitChoice(),
    );
    choose.className = "usual";
    const aside =
      place.kind === "open"
        ? element("small", `${place.filter.name} (${place.filter.extensions.join(", ")})`)
        : button("New folder", () => nameNewFolder());
    aside.className = "aside";
    const footer = element("footer");
    footer.append(
      aside,
      button("Cancel", () => post("cancel")),
      choose,
    );
    document.body.append(element("h1", place.title), path, folders);
    document.body.append(...(place.kind === "save" ? [name] : []), error, footer);

    let shown = { folder: place.start, separator: "/" };
    let selectedFile: string | undefined;
    /** Whether the user has navigated to another folder. The initial folder was not chosen by the user. */
    let isChosen = false;
    const pathInFolder = (file: string) => shown.folder.replace(/[\\/]$/, "") + shown.separator + file;

    /**
     * Shows the content of a folder; with "make", creates the folder first. Keeps a path that the user types while the
     * request is pending.
     */
    const showFolder = async (step: "list" | "make", wanted: string) => {
      const typed = path.value;
      const listing: FolderListing = await (await post(step, wanted)).json();
      error.textContent = "error" in listing ? listing.error : "";
      if ("error" in listing) return false;
      shown = listing;
      if (path.value === typed) path.value = listing.folder;
      const rows = listing.folders.map((folder) => row(folder.name, folder.path));
      folders.replaceChildren(...(listing.parent === listing.folder ? [] : [row("..", listing.parent)]), ...rows);
      folders.append(...listing.files.map(fileRow));
      folders.scrollTop = 0;
      selectedFile = undefined;
      return true;
    };
    const navigate = async (step: "list" | "make", wanted: string) => {
      const isShown = await showFolder(step, wanted);
      isChosen ||= isShown;
      return isShown;
    };
    const row = (label: string, target: string) => {
      const item = element("li");
      const open = button(label, async () => {
        if (await navigate("list", target)) folders.querySelector("button")?.focus();
      });
      open.className = "folder";
      item.append(open);
      return item;
    };
    const fileRow = (file: ListedEntry) => {
      const item = element("li");
      // A second click, as in a double click, opens the selected file.
      const select = button(file.name, () => {
        if (selectedFile === file.path) return submitChoice();
        selectedFile = file.path;
        folders.querySelector("[aria-pressed]")?.removeAttribute("aria-pressed");
        select.ariaPressed = "true";
      });
      item.append(select);
      return item;
    };
    const submitChoice = async () => {
      await opened;
      if (path.value !== shown.folder && !(await navigate("list", path.value))) return;
      if (place.kind === "folder") {
        error.textContent = isChosen ? "" : "Open the folder first. To choose this one, press Enter in its path.";
        return isChosen && post("answer", shown.folder);
      }
      if (place.kind === "open") {
        error.textContent = selectedFile ? "" : "Select a file first";
        return selectedFile && post("answer", selectedFile);
      }
      if (name.value.trim()) return post("answer", pathInFolder(name.value.trim()));
      name.focus();
    };
    const nameNewFolder = async () => {
      await opened;
      const item = element("li");
      const newName = field("Name of the new folder", "");
      newName.onkeydown = (event) => {
        if (event.key !== "Enter" || !newName.value.trim()) return;
        event.stopPropagation();
        void navigate("make", pathInFolder(newName.value.trim()));
      };
      item.append(newName);
      folders.prepend(item);
      newName.focus();
    };
    const opened = showFolder("list", place.start);
    path.onkeydown = ({ key }) => {
      if (key === "Enter") void navigate("list", path.value);
    };
    name.onkeydown = ({ key }) => {
      if (key === "Enter") void submitChoice();
    };
    if (place.kind === "save") {
      name.focus();
      name.setSelectionRange(0, name.value.includes(".") ? name.value.lastIndexOf(".") : name.value.length);
    } else path.focus();
  }

  function post(step: string, body = ""): Promise<Response> {
    return fetch(step, { method: "POST", body });
  }

  function element<Tag extends keyof HTMLElementTagNameMap>(tag: Tag, text = ""): HTMLElementTagNameMap[Tag] {
    const made = document.createElement(tag);
    made.textContent = text;
    return made;
  }

  function field(label: string, value: string): HTMLInputElement {
    const input = element("input");
    input.ariaLabel = label;
    input.placeholder = label;
    input.value = value;
    return input;
  }

  function button(label: string, press: () => unknown): HTMLButtonElement {
    const made = element("button", label);
    made.onclick = press;
    return made;
  }
}
