import { isRecord } from "@shared/values/is-record";
import { Observable } from "@/lib/observable/observable";

/** What another app has shared with this one. */
export interface SharePayload {
  /** May be empty if files are shared. */
  readonly text: string;
  readonly uris: readonly string[];
}

/** Reads the detail of an `orvane-share` event, which the phone app sends. Undefined if it holds nothing. */
export function parseSharePayload(detail: unknown): SharePayload | undefined {
  if (!isRecord(detail)) return undefined;
  const read = (value: unknown) => (typeof value === "string" ? value.trim() : "");
  const [title, body] = [read(detail.title), read(detail.text)];
  const text = body.includes(title) ? body : [title, body].filter(Boolean).join("\n");
  const uris = read(detail.uris)
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter(Boolean);
  return text || uris.length > 0 ? { text, uris } : undefined;
}

/** The share that no bot has got yet. A later one replaces it. */
export const pendingShare = new Observable<{ readonly payload?: SharePayload | undefined }>({});

/** Calls back for each share. Returns the function that stops it. */
export function subscribeShares(onShare: (payload: SharePayload) => void): () => void {
  const handleShare = (event: Event) => {
    const payload = event instanceof CustomEvent ? parseSharePayload(event.detail) : undefined;
    if (payload) onShare(payload);
  };
  window.addEventListener("orvane-share", handleShare);
  return () => window.removeEventListener("orvane-share", handleShare);
}
