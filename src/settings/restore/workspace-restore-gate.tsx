import { type ReactNode, Suspense, useState } from "react";
import { readPendingRestoreId } from "@/lib/backups/browser-state";
import { lazy } from "@/lib/language/use-language";

const FinishRestoreScreen = lazy(async () => ({
  default: (await import("./finish-restore-screen")).FinishRestoreScreen,
}));

/** Renders the app only once a running workspace restore has written this browser's drafts and preferences. */
export function WorkspaceRestoreGate({ children }: { readonly children: ReactNode }) {
  const [restoreId, setRestoreId] = useState(readPendingRestoreId);
  if (!restoreId) return children;
  return (
    <Suspense>
      <FinishRestoreScreen restoreId={restoreId} onObsolete={() => setRestoreId(null)} />
    </Suspense>
  );
}
