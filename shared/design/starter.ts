import { normalizeArtboard } from "./artboard";
import { newDesignId } from "./ids";
import { DEFAULT_BOARD_SIZE, FORMAT_VERSION, UNTITLED_DESIGN } from "./manifest";
import type { DesignManifest, DesignNode } from "./types";
import { normalizeName } from "./values";

const STARTER_BOARD_NAME = "Zoravar";
const PLACEHOLDER_TEXT = "Prompt the agent to design this, or edit it here.";

/** Returns the content of a new design: one page with one board. */
export function starterDesign(random: () => number = Math.random): {
  manifest: DesignManifest;
  artboards: Record<string, DesignNode>;
} {
  const pageId = newDesignId("page", new Set(), random);
  const board = { id: newDesignId("board", new Set(), random), name: STARTER_BOARD_NAME, x: 0, y: 0 };
  const page = { id: pageId, name: "Page 1", artboards: [{ ...board, ...DEFAULT_BOARD_SIZE }] };
  return {
    manifest: { version: FORMAT_VERSION, name: UNTITLED_DESIGN, pages: [page] },
    artboards: { [board.id]: blankArtboard(board.name) },
  };
}

export function blankArtboard(boardName: string): DesignNode {
  const name = normalizeName(boardName, "Artboard");
  return normalizeArtboard({
    id: "root",
    name,
    style: {
      display: "flex",
      "flex-direction": "column",
      gap: "16px",
      padding: "64px",
      "background-color": "#ffffff",
      color: "#141414",
      "font-family": "Inter, system-ui, sans-serif",
    },
    children: [
      {
        id: "title",
        name: "Title",
        tag: "h1",
        text: name,
        style: { margin: "0", "font-size": "48px", "font-weight": "700", "letter-spacing": "-0.02em" },
      },
      {
        id: "body",
        name: "Body",
        tag: "p",
        text: PLACEHOLDER_TEXT,
        style: { margin: "0", "font-size": "18px", color: "#666666" },
      },
    ],
  });
}

/** Whether a board is empty or still contains only the layers of `blankArtboard`. */
export function isPlaceholderBoard({ children = [] }: DesignNode): boolean {
  const hasPrompt = children.some(({ id, text }) => id === "body" && text === PLACEHOLDER_TEXT);
  return children.length === 0 || (hasPrompt && children.every(({ id }) => id === "title" || id === "body"));
}
