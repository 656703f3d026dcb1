import { reasonOf } from "@shared/errors/reason";
import { fetchLocalApi } from "@/lib/local-api/local-api";

const PREVIEW_AUTH_RENEW_MS = 55_000;

/** Whether the iframes that preview bots' servers are signed in. */
export interface PreviewSignIn {
  readonly isDone: boolean;
  /** Why the last sign-in attempt failed. */
  readonly error?: string;
}

const NOT_YET: PreviewSignIn = { isDone: false };

const listeners = new Set<() => void>();
let current = NOT_YET;
let timer: ReturnType<typeof setInterval> | undefined;

export function previewSignIn(): PreviewSignIn {
  return current;
}

/** Subscribes to the sign-in state. One shared timer renews the sign-in while there are subscribers. */
export function keepPreviewsSignedIn(listener: () => void): () => void {
  listeners.add(listener);
  if (listeners.size === 1) {
    void signPreviewsIn();
    timer = setInterval(() => void signPreviewsIn(), PREVIEW_AUTH_RENEW_MS);
  }
  return () => {
    listeners.delete(listener);
    if (listeners.size > 0) return;
    clearInterval(timer);
    current = NOT_YET;
  };
}

/** Signs the preview iframes in now, without waiting for the next renewal. */
export async function signPreviewsIn(): Promise<void> {
  const error = await fetchLocalApi("/api/preview/auth", { method: "POST" }).then(() => undefined, reasonOf);
  if (listeners.size === 0) return;
  current = error === undefined ? { isDone: true } : { isDone: current.isDone, error };
  for (const listener of listeners) listener();
}
