import { Suspense } from "react";
import { lazy } from "@/lib/language/use-language";

const DesignHost = lazy(async () => ({ default: (await import("@/design")).DesignHost }));

/** Design mode, in a layer over the whole frame. Its code loads on first use. */
export function DesignLayer() {
  return (
    <div className="fixed inset-0 z-40 bg-app">
      <Suspense>
        <DesignHost />
      </Suspense>
    </div>
  );
}
