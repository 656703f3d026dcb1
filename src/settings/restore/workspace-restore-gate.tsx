import { type ReactNode, Suspense, useState } from "react";
import { readPendingRestoreId } from "@/lib/backups/browser-state";
import { lazy } from "@/lib/language/use-language";

const RestoreScreen = lazy(async () => ({ default: (await import("./restore-screen")).RestoreScreen }));

/** Holds the app back while a workspace restore still has to write this browser's drafts and preferences. */
export function WorkspaceRestoreGate({ children }: { readonly children: ReactNode }) {
  const [restoreId, setRestoreId] = useState(readPendingRestoreId);
  if (!restoreId) return children;
  return (
    <Suspense>
      <RestoreScreen restoreId={restoreId} onObsolete={() => setRestoreId(null)} />
    </Suspense>
  );
}
