import { COMPUTER_CONNECTOR_SLUG } from "@shared/this-pc/connector";
import { openLink } from "@/lib/links/open-link";
import type { ChatMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { isConnectorCall } from "@/lib/tools/connector-call";
import { toolIcon } from "@/lib/tools/tool-icon";
import { openLinkOfComputer, parsePreviewTarget } from "@/lib/workspace/preview-target";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { linkedPage } from "./served-file";

/** The ports of the services that each bot's computer has. They never show a page. */
const INTERNAL_PORTS: ReadonlySet<number> = new Set([22, 4096, 8000]);

/**
 * Opens a link to "localhost" that is in a reply, on the computer that the bot means by it. In a group chat, `messages`
 * include those of the other bots: if the bot itself has no server on that port, the link leads to another bot's.
 */
export function openLocalLink(link: string, messages: readonly ChatMessage[], owner: WorkspaceOwner): void {
  const isOwn = ({ from }: ChatMessage) => (from?.threadId ?? owner.threadId) === owner.threadId;
  const own = findLocalServer(link, messages.filter(isOwn));
  if (own === "bot's computer") {
    openLinkOfComputer(link, owner);
    return;
  }
  const server = own === "user's computer" ? findLocalServer(link, messages) : own;
  openLink(typeof server === "string" ? link : server.url);
}

/**
 * Finds the computer to which a link to "localhost" leads: the one on which the thread's latest command with that port
 * ran. If the server there has a preview, returns the page's URL for the user's browser.
 */
export function findLocalServer(
  link: string,
  messages: readonly ChatMessage[],
): { readonly url: string } | "bot's computer" | "user's computer" {
  const port = parsePreviewTarget(link)?.port;
  if (port === undefined) return "user's computer";
  const address = new RegExp(`(?:localhost|127\\.0\\.0\\.1|0\\.0\\.0\\.0):${port}(?!\\d)`);
  for (const message of messages.toReversed()) {
    if (message.kind !== "activity") continue;
    const { name, input = "", output = "", preview } = message.tool;
    const page = preview && previewedPage(link, preview);
    if (page) return { url: page.url };
    if (isConnectorCall(name) || /\bzendrel connectors /i.test(input)) {
      const isOnThisPc = input.includes(COMPUTER_CONNECTOR_SLUG) && address.test(`${input}\n${output}`);
      if (isOnThisPc) return "user's computer";
    } else if (toolIcon(name) === "terminal" && !INTERNAL_PORTS.has(port)) {
      // A server that runs in the background has no preview, but the bot usually tests it with `curl`. Ignore the
      // output of a command that starts no server: it may be the text of a file that only mentions the address.
      if (address.test(preview ? `${input}\n${output}` : input)) return "bot's computer";
    }
  }
  return "user's computer";
}

function previewedPage(link: string, { url, label }: NonNullable<ToolCall["preview"]>) {
  const address = link.replace(/^(http:\/\/)(?:127\.0\.0\.1|0\.0\.0\.0)(?=:)/, "$1localhost");
  return linkedPage({ url, label: label.includes("/") ? label : `${label}/` }, address);
}
