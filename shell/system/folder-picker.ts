import { dirname } from "node:path";
import type { Dialogs, FolderQuestion } from "../host/dialogs/dialogs";

/** Opens folder dialogs in the parent of the last chosen folder, unless the caller passes a start folder. */
export class FolderPicker {
  readonly #dialogs: Dialogs;
  #lastParent: string | undefined;

  constructor(dialogs: Dialogs) {
    this.#dialogs = dialogs;
  }

  async choose(start?: unknown, texts?: Pick<FolderQuestion, "title" | "accept">): Promise<string | null> {
    const wanted = typeof start === "string" && start !== "" ? start : this.#lastParent;
    const folder = await this.#dialogs.chooseFolder({ ...texts, start: wanted });
    if (!folder) return null;
    this.#lastParent = dirname(folder);
    return folder;
  }
}
