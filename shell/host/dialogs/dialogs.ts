import { randomBytes } from "node:crypto";
import { mkdirSync, readdirSync, realpathSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, extname, join, resolve, sep } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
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
  readonly finish: (answer: string | undefined | Promise<never>) => void;
  /** The dialog window's target id, known once it has requested its page. */
  frameId?: string;
}

/** How often an open dialog checks whether the app's window has covered it. */
const FOCUS_CHECK_MS = 150;

/** How long a dialog's window may take to request its page; the next dialogs wait for it. */
const OPEN_TIMEOUT_MS = 15_000;

/**
 * Shows dialogs in a separate window that app pages can neither reach nor fake: each dialog's URL contains a secret and
 * is served only by the host layer. Closing the window cancels the dialog. An open dialog is modal: it takes the focus
 * back from the app's window, which would otherwise cover it.
 */
export class Dialogs {
  /** The origin of dialog pages; the caller must route its requests to `handleRequest`. */
  readonly origin = "http://orvane-dialog.localhost";
  readonly #browser: Browser;
  readonly #window: AppWindow;
  readonly #background: () => Background;
  readonly #open = new Map<string, Open>();
  /** The results of all dialogs that are open or queued, by their question as JSON. */
  readonly #asked = new Map<string, Promise<string | undefined>>();
  #lastAsked: Promise<unknown> = Promise.resolve();
  #lastOpenedFolder: string | undefined;

  constructor(browser: Browser, window: AppWindow, background: () => Background) {
    this.#browser = browser;
    this.#window = window;
    this.#background = background;
    browser.devtools.on("Target.targetDestroyed", ({ targetId }) => {
      for (const { frameId, finish } of this.#open.values()) if (frameId === targetId) finish(undefined);
    });
  }

  /**
   * Lets the user pick or create a folder, and resolves to its path with symbolic links resolved. `accept` is the label
   * of the confirming button.
   */
  chooseFolder({ title = "Choose a folder", accept = "Choose", start }: FolderQuestion): Promise<string | undefined> {
    return this.#ask({ kind: "folder", title, accept, start: existingFolder(start) });
  }

  /** Lets the user pick one existing file. Starts in the folder of the previously picked file. */
  async chooseFileToOpen(question: { title: string; filter: FileFilter }): Promise<string | undefined> {
    const file = await this.#ask({ kind: "open", ...question, start: existingFolder(this.#lastOpenedFolder) });
    if (file) this.#lastOpenedFolder = dirname(file);
    return file;
  }

  /** Lets the user pick a path to save to. The dialog does not warn if the file already exists, so the caller must. */
  chooseFileToSave(start: { folder: string; name: string }): Promise<string | undefined> {
    return this.#ask({ kind: "save", title: "Save file", start: existingFolder(start.folder), name: start.name });
  }

  /** Shows a message and resolves to the label of the pressed button. The first button is the default. */
  showMessage(question: { title: string; message: string; detail: string; buttons: readonly string[] }) {
    return this.#ask({ kind: "buttons", ...question });
  }

  /**
   * Queues a dialog, so that one is open at a time. If the same question is already open or queued, as after a double
   * click, returns its result.
   */
  #ask(question: Question): Promise<string | undefined> {
    const key = JSON.stringify(question);
    const asked = this.#asked.get(key);
    if (asked) return asked;
    const answer = this.#lastAsked.then(() => this.#show(question)).finally(() => this.#asked.delete(key));
    this.#asked.set(key, answer);
    this.#lastAsked = answer.catch(ignored("the caller handles the error"));
    return answer;
  }

  async #show(question: Question): Promise<string | undefined> {
    const secret = randomBytes(24).toString("base64url");
    const answer = new Promise<string | undefined>((finish) => this.#open.set(secret, { question, finish }));
    try {
      await this.#window.openPopup(`${this.origin}/${secret}/`, sizeOf(question));
      void this.#keepInFront(secret);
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

  async #keepInFront(secret: string): Promise<void> {
    const openedAt = Date.now();
    for (let open = this.#open.get(secret); open; open = this.#open.get(secret)) {
      const { frameId: targetId, finish } = open;
      if (targetId === undefined) {
        if (Date.now() - openedAt > OPEN_TIMEOUT_MS)
          finish(Promise.reject(new Error("The dialog didn't open. Try again.")));
      } else if (await this.#window.hasFocus()) {
        await this.#browser.devtools
          .send("Target.activateTarget", { targetId })
          .catch(ignored("the user has closed it"));
      }
      await sleep(FOCUS_CHECK_MS);
    }
  }

  async handleRequest(request: Request, frameId: string): Promise<Response> {
    const [, secret = "", step] = new URL(request.url).pathname.split("/");
    const open = this.#open.get(secret);
    if (!open) return new Response(null, { status: 404 });
    if (request.method !== "POST") {
      open.frameId ??= frameId;
      return new Response(dialogDocument(open.question, this.#background()), {
        headers: { "content-type": "text/html" },
      });
    }
    // The system's list of windows may show the dialog's URL to other programs, so knowing its secret is not enough.
    if (frameId !== open.frameId) return new Response(null, { status: 403 });
    const text = await request.text();
    if (step === "list") return Response.json(listFolder(text, open.question));
    if (step === "make") return Response.json(makeFolder(text, open.question));
    open.finish(step === "answer" ? text : undefined);
    return new Response(null, { status: 204 });
  }
}

function sizeOf({ kind }: Question): { width: number; height: number } {
  return kind === "buttons" ? { width: 440, height: 230 } : { width: 560, height: 480 };
}

function existingFolder(folder: string | undefined): string {
  return folder && isFolder(folder) ? folder : homedir();
}

function listFolder(path: string, question: Question): FolderListing {
  const filter = question.kind === "open" ? question.filter : undefined;
  // The user can type a path such as "~/garden", in which "~" stands for the home folder.
  let folder = resolve(homedir(), path.replace(/^~(?=$|[\\/])/, "."));
  try {
    // Resolve links, so that the user sees the folder that they really choose.
    if (question.kind === "folder") folder = realpathSync.native(folder);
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

function makeFolder(path: string, question: Question): FolderListing {
  try {
    mkdirSync(path);
    return listFolder(path, question);
  } catch {
    return { error: "That folder can't be made" };
  }
}
