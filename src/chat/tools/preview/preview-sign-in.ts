import { reasonOf } from "@shared/problems/reason";
import { fetchLocalApi } from "@/lib/local-api/local-api";

const PREVIEW_AUTH_RENEW_MS = 55_000;

/** Whether frames may show what bots serve. */
export interface PreviewSignIn {
  readonly isDone: boolean;
  /** Why the last attempt failed. */
  readonly problem?: string;
}

const NOT_YET: PreviewSignIn = { isDone: false };

const panels = new Set<() => void>();
let current = NOT_YET;
let timer: ReturnType<typeof setInterval> | undefined;

export function previewSignIn(): PreviewSignIn {
  return current;
}

/** Keeps the frames of previews signed in, once for all of them, until the last one stops listening. */
export function keepPreviewsSignedIn(changed: () => void): () => void {
  panels.add(changed);
  if (panels.size === 1) {
    void signPreviewsIn();
    timer = setInterval(() => void signPreviewsIn(), PREVIEW_AUTH_RENEW_MS);
  }
  return () => {
    panels.delete(changed);
    if (panels.size > 0) return;
    clearInterval(timer);
    current = NOT_YET;
  };
}

/** Tries it now, without waiting for the next renewal. */
export async function signPreviewsIn(): Promise<void> {
  const problem = await fetchLocalApi("/api/preview/auth", { method: "POST" }).then(() => undefined, reasonOf);
  if (panels.size === 0) return;
  current = problem === undefined ? { isDone: true } : { isDone: current.isDone, problem };
  for (const changed of panels) changed();
}
