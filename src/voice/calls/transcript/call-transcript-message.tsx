import { Suspense } from "react";
import { lazy } from "@/lib/language/use-language";
import type { CallTranscriptCardProps } from "./call-transcript-card";

const Card = lazy(() => import("./call-transcript-card").then((module) => ({ default: module.CallTranscriptCard })));

/** A message that holds a call's transcript. Its card loads with the first one. */
export function CallTranscriptMessage(props: CallTranscriptCardProps) {
  return (
    <Suspense fallback={<div className="h-15 w-full rounded-lg bg-card" />}>
      <Card {...props} />
    </Suspense>
  );
}
