import { isUuid } from "@shared/links/new-thread-link";

const CODE_SCHEME = "orvane-ide";

/** Whether this is a link into the code application, as opposed to an address of its page. */
export function isCodeLink(link: unknown): link is string {
  return typeof link === "string" && link.startsWith(`${CODE_SCHEME}://`) && !link.startsWith(`${CODE_SCHEME}://app/`);
}

/** The link that opens a bot's thread in the code application; null unless both ids are UUIDs. */
export function codeChatLink(projectId: unknown, sessionId: unknown): string | null {
  if (!isUuid(projectId) || !isUuid(sessionId)) return null;
  return `${CODE_SCHEME}://open?project=${projectId.toLowerCase()}&session=${sessionId.toLowerCase()}`;
}
