import type { UpdaterState } from "@shared/bridge";
import { Suspense, useState } from "react";
import { lazy } from "@/lib/language/use-language";
import { useUpdaterState } from "@/lib/updates/use-updater-state";

const UpdateCard = lazy(async () => ({ default: (await import("./update-card")).UpdateCard }));

/**
 * Floats over the app while the desktop updater has news. A dismissed offer stays away until the status or version
 * changes. Dismissing an error hides only that one: the next attempt may fail again.
 */
export function UpdateBanner() {
  const state = useUpdaterState();
  const [dismissed, setDismissed] = useState<UpdaterState>();
  if (!state || state.status === "idle" || state.status === "checking") return null;
  const isSameOffer = state.status === dismissed?.status && state.version === dismissed.version;
  if (state.status === "error" ? state === dismissed : isSameOffer) return null;
  return (
    <Suspense>
      <UpdateCard state={state} onDismiss={() => setDismissed(state)} />
    </Suspense>
  );
}
