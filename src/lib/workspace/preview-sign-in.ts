import { reasonOf } from "@shared/errors/reason";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { Observable } from "@/lib/observable/observable";

const PREVIEW_AUTH_RENEW_MS = 55_000;

/** Whether the iframes that preview bots' servers are signed in. */
export interface PreviewSignIn {
  readonly isDone: boolean;
  /** Why the last sign-in attempt failed. */
  readonly error?: string;
}

const signIn = new Observable<PreviewSignIn>({ isDone: false });
let timer: ReturnType<typeof setInterval> | undefined;

export const previewSignIn = signIn.get;

/** Subscribes to the sign-in state. One shared timer renews the sign-in while there are subscribers. */
export function keepPreviewsSignedIn(listener: () => void): () => void {
  const isFirst = !signIn.isObserved;
  const unsubscribe = signIn.subscribe(listener);
  if (isFirst) {
    void signPreviewsIn();
    timer = setInterval(() => void signPreviewsIn(), PREVIEW_AUTH_RENEW_MS);
  }
  return () => {
    unsubscribe();
    if (signIn.isObserved) return;
    clearInterval(timer);
    signIn.change({ isDone: false, error: undefined });
  };
}

/** Signs the preview iframes in now, without waiting for the next renewal. */
export async function signPreviewsIn(): Promise<void> {
  const error = await fetchLocalApi("/api/preview/auth", { method: "POST" }).then(() => undefined, reasonOf);
  if (signIn.isObserved) signIn.change(error === undefined ? { isDone: true, error } : { error });
}
