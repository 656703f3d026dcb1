import { mkdirSync, readFileSync, realpathSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import type { Page } from "playwright-core";
import { parseArtboard, serializeArtboard } from "../shared/design/artboard";
import { parseManifest, serializeManifest } from "../shared/design/manifest";
import type { DesignArtboard, DesignManifest, DesignNode, DesignNodeInput } from "../shared/design/types";
import { signInWithCode } from "./app";
import { type Desktop, type DesktopApp, openDesktop, pressInDialog } from "./desktop";

/** A board of a test design. By default it measures 800 × 600 and is placed to the right of the previous one. */
export interface BoardFixture extends Partial<DesignArtboard> {
  readonly id: string;
  readonly tree: DesignNodeInput;
}

/** Reads and writes a design's files, as another program would. */
export interface DesignFiles {
  /** The folder that the user picks. */
  readonly folder: string;
  /** The absolute path of a file inside `design/`. */
  path(name: string): string;
  write(name: string, content: string | Uint8Array): void;
  writeBoard(id: string, tree: DesignNodeInput): void;
  /** Writes the boards and a manifest that lists them on the page "page-1". */
  writeDesign(boards: readonly BoardFixture[]): void;
  readBoard(id: string): DesignNode;
  readManifest(): DesignManifest;
}

/** The app's real window with a signed-in user. */
export interface DesignWindow {
  readonly desktop: Desktop;
  readonly app: DesktopApp;
  readonly page: Page;
  /** Returns the files of a new, empty folder in the home folder. */
  newFolder(): DesignFiles;
  /** Writes a design into a new folder and reloads the page into it. Resolves when the editor shows it. */
  openDesign(boards: readonly BoardFixture[], options?: { tokens?: string }): Promise<DesignFiles>;
  /** Like `openDesign`, for a folder that already contains a design. */
  openFolder(folder: string): Promise<void>;
  stop(): Promise<void>;
}

/** Opens the app's window. Start one per test file, and open a separate design in each test. */
export async function startDesignWindow(): Promise<DesignWindow> {
  const desktop = await openDesktop();
  mkdirSync(join(desktop.home, "Downloads"));
  const app = await desktop.start();
  const page = await app.page();
  await page.getByLabel("Email").waitFor();
  const [, email = "", outbox = ""] = /sign in as (\S+), mail: (\S+)\)/.exec(app.output()) ?? [];
  await signInWithCode(page, email, outbox);

  let folderCount = 0;
  const newFolder = () => designFiles(join(realpathSync(desktop.home), `design-${++folderCount}`));
  const openFolder = async (folder: string) => {
    const userId = await page.evaluate(() => localStorage.getItem("orvanebot.sync.owner.v1"));
    writeFileSync(join(desktop.data, `design-recent.${userId}.json`), JSON.stringify([folder]));
    await page.evaluate((lastFolder) => {
      localStorage.setItem("orvane.app-mode.v1", "design");
      localStorage.setItem("orvane.design.last-folder.v1", lastFolder);
    }, folder);
    await page.reload();
    await page.locator("[data-design-artboard]").first().waitFor();
  };
  const openDesign: DesignWindow["openDesign"] = async (boards, { tokens } = {}) => {
    const files = newFolder();
    files.writeDesign(boards);
    if (tokens) files.write("tokens.css", tokens);
    await openFolder(files.folder);
    return files;
  };
  return { desktop, app, page, newFolder, openDesign, openFolder, stop: desktop.stop };
}

/** Responds to the open dialog: chooses a folder, or a file in that folder. */
export async function answerDialog(app: DesktopApp, folder: string, fileName?: string): Promise<void> {
  const dialog = await app.dialog();
  await dialog.getByRole("listitem").first().waitFor();
  await dialog.getByLabel("Folder", { exact: true }).fill(folder);
  if (fileName) {
    await dialog.keyboard.press("Enter");
    await dialog.getByRole("button", { name: fileName }).click();
  }
  await pressInDialog(dialog, fileName ? "Open" : "Choose");
}

/**
 * Responds to the save dialog: saves to the "Downloads" folder, by default under the suggested name. Resolves to the
 * file's path.
 */
export async function answerSaveDialog(
  { app, desktop }: Pick<DesignWindow, "app" | "desktop">,
  name?: string,
): Promise<string> {
  const dialog = await app.dialog();
  const field = dialog.getByLabel("File name");
  await field.waitFor();
  if (name) await field.fill(name);
  const file = join(desktop.home, "Downloads", await field.inputValue());
  await pressInDialog(dialog, "Save");
  return file;
}

export function designFiles(folder: string): DesignFiles {
  mkdirSync(folder, { recursive: true });
  const path = (name: string) => join(folder, "design", name);
  const write = (name: string, content: string | Uint8Array) => {
    mkdirSync(dirname(path(name)), { recursive: true });
    writeFileSync(path(name), content);
  };
  const writeBoard = (id: string, tree: DesignNodeInput) => write(`artboards/${id}.json`, serializeArtboard(tree));
  return {
    folder,
    path,
    write,
    writeBoard,
    writeDesign(boards) {
      for (const { id, tree } of boards) writeBoard(id, { id: "root", ...tree });
      const artboards = boards.map((board, index) => ({ x: index * 900, width: 800, height: 600, ...board }));
      write("design.json", serializeManifest({ pages: [{ id: "page-1", name: "Page 1", artboards }] }));
    },
    readBoard: (id) => parseArtboard(readFileSync(path(`artboards/${id}.json`), "utf8")),
    readManifest: () => parseManifest(readFileSync(path("design.json"), "utf8")),
  };
}
