import { isRecord } from "@shared/values/is-record";
import { Observable } from "@/lib/observable/observable";

/** Text and files that another phone app has shared with this one. */
export interface SharePayload {
  /** The shared text; may be empty if there are files. */
  readonly text: string;
  readonly uris: readonly string[];
}

/** Parses the detail of an `orvane-share` event from the phone app. Returns undefined if nothing was shared. */
export function parseSharePayload(detail: unknown): SharePayload | undefined {
  if (!isRecord(detail)) return undefined;
  const trimmedText = (value: unknown) => (typeof value === "string" ? value.trim() : "");
  const [title, body] = [trimmedText(detail.title), trimmedText(detail.text)];
  const text = body.includes(title) ? body : [title, body].filter(Boolean).join("\n");
  const uris = trimmedText(detail.uris)
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter(Boolean);
  return text || uris.length > 0 ? { text, uris } : undefined;
}

/** Shared content that has not been sent to a bot yet. A later share replaces it. */
export const pendingShare = new Observable<{ readonly payload?: SharePayload | undefined }>({});

/** Calls back whenever another app shares something. Returns a function that stops it. */
export function subscribeShares(onShare: (payload: SharePayload) => void): () => void {
  const handleShare = (event: Event) => {
    const payload = event instanceof CustomEvent ? parseSharePayload(event.detail) : undefined;
    if (payload) onShare(payload);
  };
  window.addEventListener("orvane-share", handleShare);
  return () => window.removeEventListener("orvane-share", handleShare);
}
