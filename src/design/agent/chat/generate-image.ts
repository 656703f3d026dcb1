import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { nodesOnPath } from "../../model/layer-tree";
import { pageOfBoard } from "../../model/pages";
import type { DesignSelection } from "../../model/selection";
import { boardTree } from "../../model/session";
import type { AgentChat } from "./agent-chat";
import { sendPrompt } from "./turns";

/**
 * Asks the agent to generate an image on a board or frame. Rejects with a message for the user if the turn cannot
 * start.
 */
export async function generateImage(chat: AgentChat, target: DesignSelection, description: string): Promise<void> {
  const { snapshot } = chat.document.get();
  const board =
    snapshot && pageOfBoard(snapshot.manifest, target.board)?.artboards.find(({ id }) => id === target.board);
  const tree = boardTree(chat, target.board);
  if (!board || !tree) throw new Error("That artboard is gone");
  const [layerId] = target.nodes;
  const path = layerId === undefined || layerId === tree.id ? [] : nodesOnPath(tree, layerId);
  const layer = path.at(-1);
  const frame = layer?.type === "frame" ? layer : undefined;
  const isInInstance = path.some(({ instanceOf }) => instanceOf);
  const text = imageGenerationPrompt(description, { board, frame, isInInstance }, generatedImageName(description));
  const failure = await sendPrompt(chat, { text, chip: frame?.name ?? board.name });
  if (failure) throw new Error(failure);
}

interface ImageTarget {
  readonly board: Pick<DesignArtboard, "id" | "name" | "width" | "height">;
  readonly frame?: Pick<DesignNode, "id" | "name"> | undefined;
  /** Whether the frame is part of a component instance. Layers cannot be added to instances. */
  readonly isInInstance: boolean;
}

function imageGenerationPrompt(description: string, { board, frame, isInInstance }: ImageTarget, file: string): string {
  const place = `design/artboards/${board.id}.json (${JSON.stringify(board.name)}, ${board.width} × ${board.height})`;
  const wayInFrame = isInInstance
    ? `as the frame's own background, because an instance keeps no new layers: in its style, set background-image to url(assets/${file}), background-size to cover and background-position to center. Change nothing else.`
    : `an image layer with src "assets/${file}" that fills the frame (width and height 100%, object-fit cover). Keep the frame's other layers.`;
  return [
    `Generate an image with Quarnel: ${description}`,
    frame
      ? `Save it as design/assets/${file}. Then put it inside the frame ${JSON.stringify(frame.name)} (id ${frame.id}) on ${place}: ${wayInFrame}`
      : `Save it as design/assets/${file}. Then place it on ${place} as a new image layer with src "assets/${file}", at a size and spot that suit the board. Leave the rest of the board as it is.`,
    "If Quarnel isn't connected to this project, say so and stop: don't draw a stand-in.",
  ].join("\n");
}

/** Returns a file name for an image: the first words of its description and four random characters. */
export function generatedImageName(description: string): string {
  const words = description.toLowerCase().match(/[a-z0-9]+/g) ?? [];
  const stem = words.slice(0, 5).join("-").slice(0, 40).replace(/-+$/, "");
  const suffix = Math.floor(Math.random() * 36 ** 4)
    .toString(36)
    .padStart(4, "0");
  return `${stem || "image"}-${suffix}.png`;
}
