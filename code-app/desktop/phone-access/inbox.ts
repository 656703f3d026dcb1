import { existsSync, readFileSync } from "node:fs";
import { type IdeCommand, ideCommandSchema } from "@shared/code-remote/commands";
import type { IdeCommandResult } from "@shared/code-remote/records";
import { commandFile, resultFile, TIME_ID_PATTERN } from "@shared/code-remote/remote-folder";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { appendLine } from "@shared/files/append-line";
import type { SealedFolder } from "./sealed-folder";

/**
 * How long to keep command results and uploaded photos, by subfolder. The phone sends the message with the photos
 * within minutes. It may read the result only hours later, because a locked phone suspends the page.
 */
const KEPT_MS = { outbox: 24 * 60 * 60_000, upload: 15 * 60_000 };

/**
 * Processes the phone's commands from the shared folder. Each runs at most once, even if its file is copied back later:
 * the ids of all started commands are recorded in a file outside that folder.
 */
export class Inbox {
  readonly #folder: SealedFolder;
  readonly #ledger: string;
  readonly #run: (command: IdeCommand) => Promise<IdeCommandResult>;
  readonly #begun: Set<string>;
  /**
   * The commands that run one after another, in the order in which they were sent. Commands that only open files and
   * pages run immediately instead.
   */
  #queue: Promise<void> = Promise.resolve();
  #taking: Promise<void> = Promise.resolve();

  constructor(folder: SealedFolder, ledger: string, run: (command: IdeCommand) => Promise<IdeCommandResult>) {
    this.#folder = folder;
    this.#ledger = ledger;
    this.#run = run;
    this.#begun = new Set(existsSync(ledger) ? readFileSync(ledger, "utf8").split("\n") : []);
  }

  /** Starts all commands that are in the folder. */
  takeCommands(): Promise<void> {
    const taking = this.#taking.then(() => this.#takeAll());
    this.#taking = taking.catch(ignored("the caller gets the error through `taking`"));
    return taking;
  }

  async removeOldFiles(): Promise<void> {
    for (const [subfolder, keptMs] of Object.entries(KEPT_MS))
      await this.#folder.removeOld(subfolder, Date.now() - keptMs);
  }

  async #takeAll(): Promise<void> {
    for (const name of await this.#folder.list("inbox")) {
      const id = name.replace(/\.json$/, "");
      if (!TIME_ID_PATTERN.test(id)) continue;
      try {
        const command = this.#begun.has(id) ? undefined : await this.#open(id);
        await this.#folder.remove(commandFile(id));
        if (command) this.#startCommand(command);
      } catch (error) {
        console.warn("[phone access] ignored a command:", reasonOf(error));
        await this.#folder.remove(commandFile(id)).catch(ignored("the next check removes it"));
      }
    }
  }

  async #open(id: string): Promise<IdeCommand> {
    const command = ideCommandSchema.parse(await this.#folder.read(commandFile(id)));
    if (command.id !== id) throw new Error("The command has another id");
    // Record the id first: if the app crashes now, the command may have run and must not run again.
    appendLine(this.#ledger, id, { flush: true });
    this.#begun.add(id);
    return command;
  }

  #startCommand(command: IdeCommand): void {
    const runAndReply = async () => {
      const result = await this.#run(command).catch((error) => ({ ok: false, error: reasonOf(error) }));
      await this.#folder.write(resultFile(command.id), result);
    };
    const report = (error: unknown) => console.warn("[phone access] could not write a result:", reasonOf(error));
    if (command.kind === "open" || command.kind === "page") runAndReply().catch(report);
    else this.#queue = this.#queue.then(runAndReply).catch(report);
  }
}
