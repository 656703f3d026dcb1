import { randomBytes } from "node:crypto";
import { mkdirSync, readdirSync, realpathSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, extname, isAbsolute, join, resolve, sep } from "node:path";
import { ignored } from "@shared/errors/ignored";
import type { AppWindow } from "../app-window";
import type { Background, Browser } from "../browser";
import { isFolder } from "../is-folder";
import { dialogDocument } from "./dialog-page";
import type { FileFilter, FolderListing, Question } from "./question";

export interface FolderQuestion {
  readonly title?: string;
  readonly accept?: string;
  readonly start?: string | undefined;
}

interface Open {
  readonly question: Question;
  readonly finish: (answer: string | undefined) => void;
  /** The dialog window's target id, known once it has requested its page. */
  frameId?: string;
}

/**
 * Shows dialogs in a separate window that app pages can neither reach nor fake: each dialog's URL contains a secret and
 * is served only by the host layer. Closing the window cancels the dialog.
 */
export class Dialogs {
  /** The origin of dialog pages; the caller must route its requests to `handleRequest`. */
  readonly origin = "http://orvane-dialog.localhost";
  readonly #browser: Browser;
  readonly #window: AppWindow;
  readonly #background: () => Background;
  readonly #open = new Map<string, Open>();
  #lastOpenedFolder: string | undefined;

  constructor(browser: Browser, window: AppWindow, background: () => Background) {
    this.#browser = browser;
    this.#window = window;
    this.#background = background;
    browser.devtools.on("Target.targetDestroyed", ({ targetId }) => {
      for (const { frameId, finish } of this.#open.values()) if (frameId === targetId) finish(undefined);
    });
  }

  /** Lets the user pick or create a folder. `accept` is the label of the button that chooses it. */
  chooseFolder({ title = "Choose a folder", accept = "Choose", start }: FolderQuestion): Promise<string | undefined> {
    return this.#ask({ kind: "folder", title, accept, start: existing(start) });
  }

  /** Lets the user pick one existing file, starting in the folder of the last one. */
  async chooseFileToOpen(question: { title: string; filter: FileFilter }): Promise<string | undefined> {
    const file = await this.#ask({ kind: "open", ...question, start: existing(this.#lastOpenedFolder) });
    if (file) this.#lastOpenedFolder = dirname(file);
    return file;
  }

  /** Lets the user pick a path to save to. The caller must handle an existing file. */
  chooseFileToSave(start: { folder: string; name: string }): Promise<string | undefined> {
    return this.#ask({ kind: "save", title: "Save file", start: existing(start.folder), name: start.name });
  }

  /** Shows a message and resolves to the label of the pressed button. The first button is the default. */
  showMessage(question: { title: string; message: string; detail: string; buttons: readonly string[] }) {
    return this.#ask({ kind: "buttons", ...question });
  }

  async #ask(question: Question): Promise<string | undefined> {
    const secret = randomBytes(24).toString("base64url");
    const answer = new Promise<string | undefined>((finish) => this.#open.set(secret, { question, finish }));
    try {
      await this.#window.openPopup(`${this.origin}/${secret}/`, sizeOf(question));
      return await answer;
    } finally {
      const frameId = this.#open.get(secret)?.frameId;
      this.#open.delete(secret);
      if (frameId)
        this.#browser.devtools
          .send("Target.closeTarget", { targetId: frameId })
          .catch(ignored("the user has closed it"));
    }
  }

  /** Handles the requests of a dialog's page. */
  async handleRequest(request: Request, frameId: string): Promise<Response> {
    const [, secret = "", step] = new URL(request.url).pathname.split("/");
    const open = this.#open.get(secret);
    if (!open) return new Response(null, { status: 404 });
    if (request.method !== "POST") {
      open.frameId = frameId;
      return new Response(dialogDocument(open.question, this.#background()), {
        headers: { "content-type": "text/html" },
      });
    }
    const text = await request.text();
    if (step === "list") return Response.json(list(text, open.question));
    if (step === "make") return Response.json(make(text));
    open.finish(step === "answer" ? text : undefined);
    return new Response(null, { status: 204 });
  }
}

function sizeOf({ kind }: Question): { width: number; height: number } {
  return kind === "buttons" ? { width: 440, height: 190 } : { width: 560, height: 480 };
}

function existing(folder: string | undefined): string {
  return folder && isFolder(folder) ? folder : homedir();
}

function list(path: string, question?: Question): FolderListing {
  const filter = question?.kind === "open" ? question.filter : undefined;
  let folder = isAbsolute(path) ? resolve(path) : homedir();
  try {
    // The user must see which folder they choose, also if a link led there.
    if (question?.kind === "folder") folder = realpathSync.native(folder);
    const entries = readdirSync(folder)
      .filter((name) => !name.startsWith("."))
      .sort((a, b) => a.localeCompare(b, undefined, { numeric: true }))
      .map((name) => ({ name, path: join(folder, name) }));
    const matchesFilter = (name: string) => filter?.extensions.includes(extname(name).slice(1).toLowerCase());
    return {
      folder,
      separator: sep,
      parent: dirname(folder),
      folders: entries.filter((entry) => isFolder(entry.path)),
      files: entries.filter((entry) => matchesFilter(entry.name) && !isFolder(entry.path)),
    };
  } catch {
    return { error: "That folder can't be opened" };
  }
}

function make(path: string): FolderListing {
  try {
    mkdirSync(path);
    return list(path);
  } catch {
    return { error: "That folder can't be made" };
  }
}
