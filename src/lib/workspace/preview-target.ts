import { openLink } from "@/lib/links/open-link";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError } from "@/lib/notices/notices";
import type { ChatMessage } from "@/lib/records/message";
import type { WorkspaceOwner } from "./workspace-file";

/** A page served on a bot's computer. `path` starts with a slash. */
export interface PreviewTarget {
  readonly port: number;
  readonly path: string;
  /** The command that started the server, if known. */
  readonly command?: string;
}

/** The URL at which the app reaches a served page, and the address that is shown to the user. */
export interface ServedPage {
  readonly url: string;
  readonly label: string;
  /** The command that started the server, if known. */
  readonly command?: string;
}

const HOST_FORM = /^(?:https?:\/\/)?(?:localhost|127\.0\.0\.1|0\.0\.0\.0):(\d{2,5})(\/\S*)?$/i;
const PORT_FORM = /^(\d{2,5})(\/.*)?$/;

/** Parses "3000", "3000/docs" or a loopback address. */
export function parsePreviewTarget(text: string): PreviewTarget | undefined {
  const [, digits, path = "/"] = HOST_FORM.exec(text.trim()) ?? PORT_FORM.exec(text.trim()) ?? [];
  const port = Number(digits);
  return port >= 1 && port <= 65_535 ? { port, path } : undefined;
}

export function previewTargetLabel({ port, path }: PreviewTarget): string {
  return `localhost:${port}${path === "/" ? "" : path}`;
}

export function fetchServedPage(
  { botId, threadId }: WorkspaceOwner,
  { port, path }: PreviewTarget,
): Promise<ServedPage> {
  const query = new URLSearchParams({ threadId, port: String(port), path });
  return fetchLocalApi(`/api/bots/${encodeURIComponent(botId)}/preview-url?${query}`);
}

/**
 * Opens a link from a bot's computer, where "localhost" means that computer: such a link leads to the page that is
 * served there.
 */
export function openLinkOfComputer(
  link: string,
  owner: WorkspaceOwner,
  onError: (error: unknown) => void = showError,
): void {
  const target = parsePreviewTarget(link);
  if (target) fetchServedPage(owner, target).then((page) => openLink(page.url), onError);
  else openLink(link);
}

/** Handles a click in a text from a bot's computer: its links open as in `openLinkOfComputer`. */
export function followLinkOfComputer(
  event: Pick<MouseEvent, "target" | "button" | "preventDefault">,
  owner: WorkspaceOwner,
  onError?: (error: unknown) => void,
): void {
  const link = event.target instanceof Element && event.target.closest("a");
  if (!link || event.button > 1 || !parsePreviewTarget(link.href)) return;
  event.preventDefault();
  openLinkOfComputer(link.href, owner, onError);
}

/** The pages that the bot has served in a thread: the latest for each port, newest first. */
export function detectPreviewTargets(messages: readonly ChatMessage[]): PreviewTarget[] {
  const byPort = new Map<number, PreviewTarget>();
  for (const message of messages.toReversed()) {
    if (message.kind !== "activity" || !message.tool.preview) continue;
    const target = parsePreviewTarget(message.tool.preview.label);
    if (target && !byPort.has(target.port)) byPort.set(target.port, { ...target, command: message.tool.input });
  }
  return [...byPort.values()];
}
