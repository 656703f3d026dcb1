import { Suspense, useState } from "react";
import { lazy } from "@/lib/language/use-language";
import { useUpdaterState } from "@/lib/updates/use-updater-state";

const UpdateCard = lazy(async () => ({ default: (await import("./update-card")).UpdateCard }));

/** Floats over the app while the desktop updater has news. A dismissal lasts until the status or version changes. */
export function UpdateBanner() {
  const state = useUpdaterState();
  const [dismissed, setDismissed] = useState<string>();
  if (!state || state.status === "idle" || state.status === "checking") return null;
  const key = `${state.status}:${state.version ?? ""}`;
  if (key === dismissed) return null;
  return (
    <Suspense>
      <UpdateCard state={state} onDismiss={() => setDismissed(key)} />
    </Suspense>
  );
}
