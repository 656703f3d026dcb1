import type { InspirationItem, InspirationPlatform } from "@shared/design/inspiration";
import { showHint, trackMovingOn } from "../actions/editor";
import type { AgentChat } from "../agent/chat/agent-chat";
import {
  ATTACHMENTS_HINT,
  addImageToBoard,
  attachImages,
  findImageBoard,
  recreateFromImages,
} from "../agent/chat/images";
import { MAX_ATTACHMENTS, type PromptImage, toPromptImage } from "../agent/chat/prompt-images";
import { currentPage } from "../model/session";

/*
 * The actions for a search result. Each one rejects with a message for the user. The pictures can take long to
 * download: the result goes to the page or board that was open at the start, and is selected only if the user still
 * works there.
 */

const PHONE_SCREEN = { size: { width: 390, height: 844 }, what: "an iPhone app screen" };
const WEB_PAGE = { size: { width: 1440, height: 900 }, what: "a web page" };
const WEBSITE_SECTION = { size: { width: 1440, height: 720 }, what: "a website section" };

/** Asks the agent to rebuild the pictures on new boards. */
export async function recreateResult(
  chat: AgentChat,
  item: InspirationItem,
  platform: InspirationPlatform,
): Promise<void> {
  const pageId = currentPage(chat)?.id;
  const hasMovedOn = trackMovingOn(chat);
  const images = await downloadImages(chat, item);
  const { size, what } = item.kind === "section" ? WEBSITE_SECTION : platform === "web" ? WEB_PAGE : PHONE_SCREEN;
  const options = {
    ...{ name: item.name, size, from: item.name, pageId, isInBackground: hasMovedOn() },
    what: images.length > 1 ? `${images.length} screens of a flow (${what})` : `screen (${what})`,
  };
  await recreateFromImages(chat, images, options);
}

/** Attaches the pictures to the unsent prompt. */
export async function attachResult(chat: AgentChat, item: InspirationItem): Promise<void> {
  const images = await downloadImages(chat, item);
  attachImages(chat, images);
  if (images.length < picturesOf(item).length) showHint(chat, ATTACHMENTS_HINT);
}

/** Adds the item's first picture to the selected board, or else to the first board of the page. */
export async function insertResult(chat: AgentChat, item: InspirationItem): Promise<void> {
  const board = findImageBoard(chat);
  const hasMovedOn = trackMovingOn(chat);
  const [image] = await downloadImages(chat, item, 1);
  if (image) await addImageToBoard(chat, image, board, hasMovedOn);
}

async function downloadImages(
  { bridge }: AgentChat,
  item: InspirationItem,
  count = MAX_ATTACHMENTS,
): Promise<readonly PromptImage[]> {
  const { inspirationImage } = bridge;
  if (!inspirationImage) throw new Error("Design isn't available");
  const addresses = picturesOf(item).slice(0, count);
  if (addresses.length === 0) throw new Error("This one has no screen to use");
  return Promise.all(
    addresses.map(async (address, index) => {
      const { data, mimeType } = await inspirationImage(address);
      const name = addresses.length > 1 ? `${item.name} ${index + 1}` : item.name;
      return toPromptImage(`data:${mimeType};base64,${data}`, name);
    }),
  );
}

function picturesOf({ image, screens }: InspirationItem): readonly string[] {
  const steps = screens?.toSorted((one, other) => one.position - other.position) ?? [{ image }];
  return steps.flatMap((step) => step.image ?? []);
}
