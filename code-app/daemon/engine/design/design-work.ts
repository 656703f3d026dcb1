import { ASSETS_DIR, DESIGN_DIR } from "@shared/design/folder-layout";
import { problemsOf } from "@shared/design/layout-report";
import { allArtboards } from "@shared/design/manifest";
import { reasonOf } from "@shared/errors/reason";
import type { PlatformSession } from "../../platform-sign-in";
import type { Tool } from "../tools";
import type { DesignFolder } from "./design-folder";
import { createSaves } from "./edits";
import { ImpossibleEdit } from "./find-layers";
import { requestImage } from "./image-service";
import type { Selection } from "./page-prompts";
import type { DesignEdit, GenerateImage } from "./sentences";

interface Options {
  readonly folder: DesignFolder;
  readonly selection: Selection | undefined;
  /** The ids of the boards to check after the changes. If the turn is stopped, the next one checks them. */
  readonly changedBoards: Set<string>;
  /** Runs a tool call and adds it to the timeline. Asks for permission first if the chat's mode requires it. */
  readonly use: (tool: Tool) => Promise<void>;
  readonly say: (text: string) => Promise<void>;
  /** Pauses between changes, so that the user can follow them. */
  readonly pause: () => Promise<void>;
  /** Returns the call that renders a board; undefined if the chat has no such tool. */
  readonly viewTool: (board: string, summarize: (report: string) => string) => Tool | undefined;
}

const NOT_CONNECTED =
  "Quarnel isn't connected to this project, so I changed nothing. You can connect it in Design settings › Connections.";

/**
 * The maximum number of requests for a board's render. On a busy computer, the latest change may not be rendered yet.
 */
const MAX_LOOKS = 3;

/** The design work of one turn. It saves each change separately, then checks the render of each changed board. */
export class DesignWork {
  readonly #options: Options;

  constructor(options: Options) {
    this.#options = options;
  }

  async edit(edit: DesignEdit): Promise<void> {
    const { folder, selection, changedBoards, use, say, pause } = this.#options;
    try {
      for await (const { filePath, board, summary, run } of createSaves(edit, folder, selection)) {
        await use({
          name: "edit",
          title: `Edit ${filePath}`,
          effect: "edit",
          detail: { type: "edit", filePath },
          async run() {
            await run();
            return { summary: withoutLinks(summary) };
          },
        });
        if (board) changedBoards.add(board.id);
        await pause();
      }
    } catch (error) {
      if (!(error instanceof ImpossibleEdit)) throw error;
      await say(withoutLinks(error.message));
    }
  }

  /** Generates an image and places it on the board. Does nothing if the project has not connected the image service. */
  async generateImage(
    { title, description, ...place }: GenerateImage,
    session: PlatformSession | undefined,
    signal: AbortSignal,
  ): Promise<void> {
    const { folder, use } = this.#options;
    let isDrawn = false;
    await use({
      name: "mcp__quarnel__generate_image",
      title,
      effect: "edit",
      detail: { type: "other", input: { description } },
      async run() {
        const picture = await requestImage(session, description, signal);
        if (!picture) return { summary: NOT_CONNECTED, failed: true };
        await folder.saveAsset(place.file, picture);
        isDrawn = true;
        const markdown = `![${place.file}](${DESIGN_DIR}/${ASSETS_DIR}/${place.file})`;
        return { summary: `Quarnel's local stand-in drew this from your description:\n\n${markdown}` };
      },
    });
    if (isDrawn) await this.edit({ ...place, does: "place-image" });
  }

  async checkChangedBoards(): Promise<void> {
    const { folder, changedBoards } = this.#options;
    const manifest = changedBoards.size > 0 && (await folder.readManifest());
    const boards = manifest ? allArtboards(manifest) : [];
    for (const { id, name } of boards.filter((board) => changedBoards.has(board.id))) {
      const isUnique = boards.filter((board) => board.name === name).length === 1;
      await this.#checkBoard(name, isUnique ? name : id);
      changedBoards.delete(id);
    }
    changedBoards.clear();
  }

  async #checkBoard(name: string, nameOrId: string): Promise<void> {
    const { use, viewTool, pause } = this.#options;
    let problems: readonly string[] | undefined;
    const tool = viewTool(nameOrId, (report) => {
      problems = problemsOf(report);
      return problems ? describeProblems(name, problems) : viewFailure(name, report.trim().split("\n").at(-1) ?? "");
    });
    if (!tool) return;
    const run = async () => {
      for (let look = 1; ; look++) {
        const result = await tool.run();
        if (problems || result.failed || look === MAX_LOOKS) return result;
        await pause();
      }
    };
    const runOrExplain = () =>
      run().catch((error) => {
        if (error.name === "AbortError") throw error;
        return { summary: viewFailure(name, reasonOf(error)), failed: true };
      });
    await use({ ...tool, run: runOrExplain });
  }

  /** Responds to a handed-over conversation with a list of the design's boards. Changes nothing. */
  async listBoards(): Promise<void> {
    const manifest = await this.#options.folder.readManifest();
    const names = manifest ? allArtboards(manifest).map(({ name }) => `“${name}”`) : [];
    const boards = names.length === 1 ? `the board ${names[0]}` : `the boards ${names.join(", ")}`;
    await this.#options.say(
      withoutLinks(`I'm caught up. The design has ${names.length > 0 ? boards : "no boards yet"}.`),
    );
  }
}

function describeProblems(board: string, problems: readonly string[]): string {
  if (problems.length === 0) return withoutLinks(`I looked at “${board}” and found no problems.`);
  return withoutLinks([`I looked at “${board}” and found:`, ...problems.map((problem) => `- ${problem}`)].join("\n"));
}

function viewFailure(board: string, reason: string): string {
  return withoutLinks(`I could not look at “${board}”: ${reason}`);
}

/**
 * Escapes links and pictures in a reply, because names from the design can contain them. If another person made the
 * design, the user would take such a link for one from the agent.
 */
function withoutLinks(reply: string): string {
  return reply.replace(/[\\[<]/g, "\\$&");
}
