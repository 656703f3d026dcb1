import { Suspense } from "react";
import { lazy } from "@/lib/language/use-language";
import type { ImageViewerProps } from "./image-viewer";

const Viewer = lazy(async () => ({ default: (await import("./image-viewer")).ImageViewer }));

/** The image viewer, whose code loads when it first opens. */
export function ImageViewer(props: ImageViewerProps) {
  return (
    <Suspense>
      <Viewer {...props} />
    </Suspense>
  );
}
