import { lazy, Suspense } from "react";
import { useCoveredChat } from "./use-covered-chat";

const DesignHost = lazy(async () => ({ default: (await import("@/design")).DesignHost }));

/** Design mode, in a layer over the whole frame. Its code loads on first use. */
export function DesignLayer() {
  useCoveredChat();
  return (
    <div className="fixed inset-0 z-40 bg-app">
      <Suspense>
        <DesignHost />
      </Suspense>
    </div>
  );
}
