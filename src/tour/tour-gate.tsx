import { Suspense } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { lazy } from "@/lib/language/use-language";
import { hintSeen, welcomeCompleted } from "@/lib/onboarding/onboarding-record";
import { type AppState, useAppStore } from "@/store";
import { SPOTLIGHT_TIPS } from "./spotlight";
import { SpotlightTips } from "./spotlight-tips";
import { nextTourStep } from "./tour-steps";

const GuidedTour = lazy(async () => ({ default: (await import("./guided-tour")).GuidedTour }));

/**
 * Shows new users the guided tour after the welcome flow, and then tips for features that they see for the first time.
 */
export function TourGate() {
  const guide = useAppStore(dueGuide);
  return (
    <Suspense>
      {guide === "tour" && <GuidedTour />}
      {guide === "tips" && <SpotlightTips />}
    </Suspense>
  );
}

function dueGuide({ config }: AppState): "tour" | "tips" | undefined {
  const record = config?.onboarding;
  if (isRemoteClient() || !welcomeCompleted(record)) return undefined;
  if (nextTourStep(record)) return "tour";
  return SPOTLIGHT_TIPS.every(({ id }) => hintSeen(record, id)) ? undefined : "tips";
}
