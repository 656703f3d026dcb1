import { Suspense } from "react";
import { lazy } from "@/lib/language/use-language";
import type { ServicePreviewProps } from "./service-preview";

const Preview = lazy(async () => ({ default: (await import("./service-preview")).ServicePreview }));

/** The preview of a served page. Its code is loaded when the first preview is rendered. */
export function ServicePreview(props: ServicePreviewProps) {
  return (
    <Suspense fallback={!props.fill && <div className="h-113 w-full phone:h-116" />}>
      <Preview {...props} />
    </Suspense>
  );
}
