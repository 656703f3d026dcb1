import { reasonOf } from "@shared/errors/reason";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { Observable } from "@/lib/observable/observable";

const PREVIEW_AUTH_RENEW_MS = 55_000;

export interface PreviewSignIn {
  /** Whether the iframes that preview bots' servers may be shown. It stays true if only a renewal fails. */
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
    timer = setInterval(renewSignIn, PREVIEW_AUTH_RENEW_MS);
    addEventListener("online", renewSignIn); // the sign-in expires while this computer sleeps
  }
  return () => {
    unsubscribe();
    if (signIn.isObserved) return;
    clearInterval(timer);
    removeEventListener("online", renewSignIn);
    signIn.change({ isDone: false, error: undefined });
  };
}

function renewSignIn(): void {
  void signPreviewsIn({ isRenewal: true });
}

/** Signs the preview iframes in now, without waiting for the next renewal. Never rejects. */
export async function signPreviewsIn({ isRenewal = false } = {}): Promise<void> {
  const error = await fetchLocalApi("/api/preview/auth", { method: "POST" }).then(() => undefined, reasonOf);
  if (!signIn.isObserved) return;
  // After a failed renewal, open pages stay: hiding them would lose what the user has entered there.
  signIn.change({ isDone: error === undefined || (isRenewal && signIn.get().isDone), error });
}
