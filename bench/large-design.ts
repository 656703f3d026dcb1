import type { BoardFixture } from "../e2e/design";
import { frame, placed } from "../e2e/design-canvas";
import type { DesignNodeInput } from "../shared/design/types";

const BOARD_COUNT = 200;
const BOARDS_PER_ROW = 20;
const BOARD = { width: 1440, height: 900, spacing: 160 };
const CARDS_PER_SECTION = 12;
const LAYERS_PER_CARD = 4;

/**
 * The design that all benchmarks of design mode use: the board "huge" with 5,000 layers, followed by 200 boards with
 * 300 layers each.
 */
export function largeDesign(): BoardFixture[] {
  const boards = Array.from({ length: BOARD_COUNT }, (_, index) => ({
    ...generatedBoard(`board-${index}`, 300),
    x: (index % BOARDS_PER_ROW) * (BOARD.width + BOARD.spacing),
    y: Math.floor(index / BOARDS_PER_ROW) * (BOARD.height + BOARD.spacing),
  }));
  return [{ ...generatedBoard("huge", 5000), x: -6000, y: 0 }, ...boards];
}

/** Generates a board with exactly this many layers: rows of cards, and a separate layer, "loose", for dragging. */
export function generatedBoard(id: string, layerCount: number): BoardFixture {
  const children: DesignNodeInput[] = [];
  let remaining = layerCount - 2;
  while (remaining > 0) {
    const cardCount = Math.min(CARDS_PER_SECTION, Math.floor((remaining - 1) / LAYERS_PER_CARD));
    const cards = Array.from({ length: cardCount }, (_, index) => card(`card-${children.length}-${index}`, index));
    children.push(frame(`section-${children.length}`, { display: "flex", gap: "8px", padding: "8px" }, cards));
    remaining -= 1 + cardCount * LAYERS_PER_CARD;
  }
  children.push(frame("loose", placed(600, 400, 160, 100)));
  return { id, width: BOARD.width, height: BOARD.height, tree: { children } };
}

function card(id: string, index: number): DesignNodeInput {
  const style = { flex: "1 1 0", padding: "8px", "border-radius": "8px", "background-color": "#f4f4f5" };
  return frame(id, style, [
    frame(`${id}-picture`, { height: "64px", "background-color": `hsl(${index * 30} 60% 70%)` }),
    { id: `${id}-title`, type: "text", text: `Card ${index + 1}`, style: { "font-weight": "600" } },
    { id: `${id}-detail`, type: "text", text: "A line of detail", style: { "font-size": "12px" } },
  ]);
}
