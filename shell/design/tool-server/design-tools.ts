import { isDesignId } from "@shared/design/ids";
import { problemsOf } from "@shared/design/layout-report";
import { MAX_TOKENS_BYTES } from "@shared/design/limits";
import { allArtboards } from "@shared/design/manifest";
import { textStylesIn } from "@shared/design/text-styles";
import type { DesignArtboard } from "@shared/design/types";
import { ignored } from "@shared/errors/ignored";
import { readText } from "../design-files";
import type { ViewBoards } from "../mirror/design-mirrors";
import { readBoard, readManifest, tokensPath } from "../read-design";

type ContentBlock =
  | { readonly type: "text"; readonly text: string }
  | { readonly type: "image"; readonly data: string; readonly mimeType: string };

/** A tool result as defined by the Model Context Protocol. */
export interface ToolResult {
  readonly content: readonly ContentBlock[];
  readonly isError?: true;
}

const MAX_LISTED_PROBLEMS = 3;

export const DESIGN_TOOLS = [
  {
    name: "canvas_list",
    description:
      "Lists the design's pages and artboards (id, name, size) with the problems found on each board's latest render. Use it to find a board's id before canvas_view.",
    inputSchema: { type: "object", properties: {}, additionalProperties: false },
    annotations: { readOnlyHint: true },
  },
  {
    name: "canvas_view",
    description:
      "Shows one artboard exactly as it renders in Orvane Design right now, after your latest saves are drawn. Returns the render measured in words (every layer's position, size, text, font and colour), the problems found (clipped text, layers outside the board, broken images, content taller than the board) and a picture of the board. Use it when a board is done, compare it with what was asked, and fix what is off.",
    inputSchema: {
      type: "object",
      properties: { board: { type: "string", description: 'The artboard\'s id, such as "board-k3x9a0", or its name' } },
      required: ["board"],
      additionalProperties: false,
    },
    annotations: { readOnlyHint: true },
  },
] as const;

/** Runs a tool on a design, given by its real path. */
export async function callDesignTool(
  name: unknown,
  input: Readonly<Record<string, unknown>>,
  folder: string,
  view: ViewBoards,
): Promise<ToolResult> {
  if (name === "canvas_list") return listBoards(folder, view);
  if (name === "canvas_view") return viewBoard(String(input.board ?? "").trim(), folder, view);
  return toolError(`Unknown tool ${name}`);
}

export function toolError(text: string): ToolResult {
  return { content: [{ type: "text", text }], isError: true };
}

async function listBoards(folder: string, view: ViewBoards): Promise<ToolResult> {
  const { pages } = await readManifest(folder);
  const ids = pages.flatMap((page) => page.artboards.map(({ id }) => id));
  const views = new Map((await view(folder, ids)).map((board) => [board.id, board.layout]));
  const lines = pages.flatMap((page) => [
    `Page "${page.name}"`,
    ...page.artboards.map(({ id, name, width, height, x, y }) => {
      const place = `${width}x${height} at ${x},${y}`;
      return `- ${id} "${name}" ${place} (design/artboards/${id}.json)${problemsNote(views.get(id))}`;
    }),
  ]);
  const tokens = await readText(tokensPath(folder), MAX_TOKENS_BYTES).catch(ignored("a design may have no tokens"));
  const styles = [...textStylesIn(tokens ?? "")].map(([name, style]) => `${name} (${Object.values(style).join(", ")})`);
  if (styles.length > 0) lines.push(`Saved text styles (design/tokens.css): ${styles.join("; ")}`);
  return { content: [{ type: "text", text: lines.join("\n") || "This design has no artboards yet." }] };
}

function problemsNote(report: string | null | undefined): string {
  const problems = report ? problemsOf(report) : undefined;
  if (!problems) return "";
  if (problems.length === 0) return " · no problems found";
  const count = `${problems.length} problem${problems.length === 1 ? "" : "s"}`;
  return ` · ${count}: ${problems.slice(0, MAX_LISTED_PROBLEMS).join("; ")}`;
}

async function viewBoard(wanted: string, folder: string, view: ViewBoards): Promise<ToolResult> {
  const boards = allArtboards(await readManifest(folder));
  const board = findBoard(boards, wanted);
  if (!board) {
    const names = boards.map(({ id, name }) => `${id} "${name}"`).join(", ");
    const rule = isDesignId(wanted) ? "" : " Ids hold only lowercase letters, digits and dashes; others are left out.";
    return toolError(`No artboard "${wanted}". Boards: ${names || "none"}.${rule}`);
  }
  const [render] = await view(folder, [board.id]);
  const { id, name, width, height } = board;
  const heading = `Artboard ${id} "${name}" (${width}x${height}, design/artboards/${id}.json) as it renders now.`;
  const report = render?.layout ?? (await missingRenderText(folder, id));
  const text = { type: "text", text: `${heading}\n\n${report}` } as const;
  if (!render?.png) return { content: [text] };
  return { content: [text, { type: "image", data: render.png, mimeType: "image/png" }] };
}

async function missingRenderText(folder: string, id: string): Promise<string> {
  const { error } = await readBoard(folder, id);
  return error ? `It can't be shown: ${error}` : "Its render is not ready yet; try again in a moment.";
}

function findBoard(boards: readonly DesignArtboard[], wanted: string): DesignArtboard | undefined {
  const name = wanted.toLowerCase();
  return boards.find(({ id }) => id === wanted) ?? boards.find((board) => board.name.toLowerCase() === name);
}
