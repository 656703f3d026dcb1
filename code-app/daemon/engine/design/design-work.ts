import { problemsOf } from "@shared/design/layout-report";
import { allArtboards } from "@shared/design/manifest";
import type { DesignArtboard } from "@shared/design/types";
import { reasonOf } from "@shared/errors/reason";
import type { Tool } from "../tools";
import type { DesignFolder } from "./design-folder";
import { Misfit, savesFor } from "./edits";
import type { Selection } from "./page-prompts";
import type { DesignEdit } from "./sentences";

interface Options {
  readonly folder: DesignFolder;
  readonly selection: Selection | undefined;
  /** Runs a tool call: it is shown, and asks first if the chat's mode wants that. */
  readonly use: (tool: Tool) => Promise<void>;
  readonly say: (text: string) => Promise<void>;
  /** Leaves time to watch a change before the next one. */
  readonly pause: () => Promise<void>;
  /** The call that shows how a board renders; undefined if the chat was given no such tool. */
  readonly viewTool: (board: string, summarize: (report: string) => string) => Tool | undefined;
}

/** The design work of one turn: one save for each change, then a look at each changed board. */
export class DesignWork {
  readonly #options: Options;
  readonly #changed = new Map<string, DesignArtboard>();

  constructor(options: Options) {
    this.#options = options;
  }

  async edit(edit: DesignEdit): Promise<void> {
    const { folder, selection, use, say, pause } = this.#options;
    try {
      for await (const { filePath, board, summary, run } of savesFor(edit, folder, selection)) {
        await use({
          name: "edit",
          title: `Edit ${filePath}`,
          effect: "edit",
          detail: { type: "edit", filePath },
          async run() {
            await run();
            return { summary };
          },
        });
        if (board) this.#changed.set(board.id, board);
        await pause();
      }
    } catch (error) {
      if (!(error instanceof Misfit)) throw error;
      await say(error.message);
    }
  }

  async lookAtBoards(): Promise<void> {
    const { folder, use, viewTool } = this.#options;
    const manifest = this.#changed.size > 0 && (await folder.manifest());
    const names = manifest ? allArtboards(manifest).map((board) => board.name) : [];
    for (const { id, name } of this.#changed.values()) {
      const isUnique = names.indexOf(name) === names.lastIndexOf(name);
      const tool = viewTool(isUnique ? name : id, (report) => {
        const problems = problemsOf(report);
        if (problems.length === 0) return `I looked at “${name}” and found no problems.`;
        return [`I looked at “${name}” and found:`, ...problems.map((problem) => `- ${problem}`)].join("\n");
      });
      if (!tool) return;
      const run = () =>
        tool.run().catch((error) => ({ summary: `I could not look at “${name}”: ${reasonOf(error)}`, failed: true }));
      await use({ ...tool, run });
    }
    this.#changed.clear();
  }

  /** Answers a conversation that is handed over: it only reads. */
  async catchUp(): Promise<void> {
    const manifest = await this.#options.folder.manifest();
    const names = manifest ? allArtboards(manifest).map(({ name }) => `“${name}”`) : [];
    const boards = names.length === 1 ? `the board ${names[0]}` : `the boards ${names.join(", ")}`;
    await this.#options.say(`I'm caught up. The design has ${names.length > 0 ? boards : "no boards yet"}.`);
  }
}
