import { Suspense } from "react";
import { lazy } from "@/lib/language/use-language";
import { Skeleton } from "@/ui";
import type { OfficePreviewProps } from "./office/office-preview";

const OfficePreview = lazy(async () => ({ default: (await import("./office/office-preview")).OfficePreview }));

/** Loads the Office readers and viewers on first use. */
export function LazyOfficePreview(props: OfficePreviewProps) {
  return (
    <Suspense fallback={<Skeleton className="size-full" />}>
      <OfficePreview {...props} />
    </Suspense>
  );
}
