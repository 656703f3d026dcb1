import { nextArtboardPosition } from "@shared/design/manifest";
import { blankArtboard } from "@shared/design/starter";
import type { DesignNode } from "@shared/design/types";
import { normalizeName } from "@shared/design/values";
import { decodeBase64 } from "@shared/values/base64";
import { deleteBoards, newBoardIds } from "../../actions/boards";
import { dropImages } from "../../actions/create-layers";
import { select, showHint, trackMovingOn } from "../../actions/editor";
import { fitBoxes } from "../../actions/viewport";
import { fitBoardLimits, updatePage } from "../../model/pages";
import { boardTree, currentPage, selectedBoard } from "../../model/session";
import { isSameTree } from "../review/boards";
import type { AgentChat } from "./agent-chat";
import { MAX_ATTACHMENTS, type PromptImage, requireSupportedImages } from "./prompt-images";
import { AGENT_BUSY, canSend, sendPrompt } from "./turns";

const DROP_POINT = { x: 40, y: 40 };
const BOARD_GAP = 80;

export const ATTACHMENTS_HINT = `A prompt holds up to ${MAX_ATTACHMENTS} pictures`;

/**
 * Attaches images to the unsent prompt, as many as fit. Throws if none fits or one is in a format that the agent does
 * not accept.
 */
export function attachImages(chat: AgentChat, images: readonly PromptImage[]): void {
  requireSupportedImages(images);
  const { draft } = chat.agent.get();
  const fitting = images.slice(0, MAX_ATTACHMENTS - draft.images.length);
  if (images.length > 0 && fitting.length === 0) throw new Error(`${ATTACHMENTS_HINT}. Remove one first.`);
  if (fitting.length < images.length) showHint(chat, ATTACHMENTS_HINT);
  chat.agent.set({ draft: { ...draft, images: [...draft.images, ...fitting] } });
}

/** Returns the selected board, or else the first board of the page. Throws if there is none. */
export function findImageBoard(chat: AgentChat): { readonly boardId: string; readonly tree: DesignNode } {
  const boardId = (selectedBoard(chat) ?? currentPage(chat)?.artboards[0])?.id;
  const tree = boardTree(chat, boardId);
  if (boardId === undefined || !tree) throw new Error("Make an artboard first");
  return { boardId, tree };
}

/** Adds an image to a board, by default to the one that `findImageBoard` returns. */
export async function addImageToBoard(
  chat: AgentChat,
  image: PromptImage,
  { boardId, tree } = findImageBoard(chat),
  hasMovedOn = trackMovingOn(chat),
): Promise<void> {
  const extension = (image.mimeType.split("/")[1] ?? "png").replace("svg+xml", "svg");
  const stem = withoutExtension(image.name)
    .replace(/[^\w .-]/g, "")
    .trim()
    .slice(0, 60);
  const file = new File([decodeBase64(image.data)], `${stem || "image"}.${extension}`, { type: image.mimeType });
  await dropImages(chat, boardId, tree.id, DROP_POINT, [file], hasMovedOn);
}

export interface RecreateOptions {
  readonly name: string;
  readonly size: { readonly width: number; readonly height: number };
  /** A description of the images for the agent, such as "image (a phone screen)". */
  readonly what: string;
  readonly from?: string;
  /** The page for the boards; by default the current one. */
  readonly pageId?: string | undefined;
  /** Whether the user has moved on to something else, so that the selection and the view stay as they are. */
  readonly isInBackground?: boolean;
}

const BUILD_RULES =
  "Match the layout, spacing, type sizes, colors, corner radii and copy as closely as you can. Use real text, not pictures of text. Draw icons as inline SVG line icons (see your guide), never boxes or text characters; for photos and artwork use a frame with a gradient in their colours. When a board is done, look at its preview image and fix what differs from the screenshot. Work one section at a time from the top, so it appears on the canvas as you go.";

/** Creates a board for each image and asks the agent to rebuild the image there as layers. */
export async function recreateFromImages(
  chat: AgentChat,
  images: readonly PromptImage[],
  { name, size, what, from, pageId, isInBackground }: RecreateOptions,
): Promise<void> {
  const { document } = chat;
  const { snapshot } = document.get();
  const page = snapshot?.manifest.pages.find(({ id }) => id === pageId) ?? currentPage(chat);
  if (!snapshot || !page) throw new Error("Open a design first");
  if (images.length === 0) throw new Error("There is no image to build from");
  requireSupportedImages(images);
  if (!canSend(chat)) throw new Error(AGENT_BUSY);

  const ids = newBoardIds(snapshot.manifest, images.length);
  const start = nextArtboardPosition(page);
  const boards = ids.map((id, index) => {
    const title = images.length > 1 ? `${name} ${index + 1}` : name;
    const x = start.x + index * (size.width + BOARD_GAP);
    return fitBoardLimits({ id, name: normalizeName(title.slice(0, 80), "Screen"), ...start, x, ...size });
  });
  const trees = new Map(boards.map((board) => [board.id, blankArtboard(board.name)]));
  const takeBack = document.commitProvisionally((current) => ({
    ...current,
    manifest: updatePage(current.manifest, page.id, (each) => ({
      ...each,
      artboards: [...each.artboards, ...boards],
    })),
    artboards: new Map([...current.artboards, ...trees]),
  }));
  const [first] = boards;
  if (first && !isInBackground) select(chat, { board: first.id, nodes: [] });

  const targets = boards.map((board, index) => {
    const reference = `design/artboards/${board.id}.json (${JSON.stringify(board.name)}, ${board.width} × ${board.height})`;
    return boards.length > 1 ? `screen ${index + 1} → ${reference}` : reference;
  });
  const text = [
    `Recreate the attached ${what}${from ? ` (from ${from})` : ""} as an editable design.`,
    `Build into the new empty artboard${boards.length > 1 ? "s" : ""} I made:`,
    ...targets,
    BUILD_RULES,
  ].join("\n");
  const chip = boards.length > 1 ? `${boards.length} artboards` : (first?.name ?? name);
  const sending = sendPrompt(chat, { text, images, chip, before: snapshot });
  // Wait for the next frame, in which the open conversation covers more of the canvas.
  if (!isInBackground) requestAnimationFrame(() => fitBoxes(chat, boards));
  const failure = await sending;
  if (failure) {
    // The user may have begun to draw on a board while the turn was starting.
    const unused = ids.filter((id) => isSameTree(boardTree(chat, id), trees.get(id)));
    if (!takeBack() && unused.length > 0) deleteBoards(chat, unused);
    throw new Error(failure);
  }
}

const PHONE = { width: 390, height: 844 };
const DESKTOP = { width: 1440, height: 900 };

/** Asks the agent to rebuild an image from a reply as layers. */
export function recreateImage(
  chat: AgentChat,
  image: PromptImage,
  { width, height }: RecreateOptions["size"],
): Promise<void> {
  const isPhone = height > 1.3 * width;
  return recreateFromImages(chat, [image], {
    name: withoutExtension(image.name) || "Image",
    size: isPhone ? PHONE : DESKTOP,
    what: isPhone ? "image (a phone screen)" : "image",
  });
}

function withoutExtension(name: string): string {
  return name.replace(/\.[^.]*$/, "");
}
