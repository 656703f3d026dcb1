import { ignored } from "@shared/errors/ignored";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { hasTouchKeyboard } from "@/lib/keyboard/send-key";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { useAction } from "@/lib/local-api/use-action";
import { markHintSeen, type OnboardingPatch } from "@/lib/onboarding/onboarding-record";
import { closeMenus } from "@/lib/overlays/layers";
import type { OnboardingRecord } from "@/lib/records/config";
import { useAppStore, useSaveConfig, useStore } from "@/store";
import { ErrorLine } from "@/ui";
import { hasTourAnchor } from "./anchors";
import { CoachMark } from "./coach-mark";
import { OPENING_TOUR_ACTIONS, runTourAction, type TourAction } from "./tour-actions";
import { nextTourStep, PHONE_TOUR_STEPS, TOUR_STEPS, tourCompletion, tourProgress } from "./tour-steps";
import { useIsGuidable } from "./use-is-guidable";

const SAVE_TIMEOUT_MS = 10_000;
/**
 * How long a step waits for a missing anchor: first before it opens that part of the screen again, and then before it
 * is skipped.
 */
const FIRST_WAIT_MS = 400;
const SECOND_WAIT_MS = 300;

/**
 * Walks the user through the app, one highlighted control after another. Each step is stored as seen when it ends, so
 * that the tour continues from there after a reload.
 */
export function GuidedTour() {
  const store = useStore();
  const isGuidable = useIsGuidable();
  const isRequested = useAppStore(({ tourOpen }) => tourOpen);
  const isComputerOpen = useAppStore(({ computerOpen }) => computerOpen);
  const steps = useIsPhoneLayout() ? PHONE_TOUR_STEPS : TOUR_STEPS;
  const nextStep = useAppStore(({ config }) => nextTourStep(config?.onboarding, steps));
  const [isFinished, setFinished] = useState(false);
  const isOver = useRef(false); // the current value of `isFinished`, for code that runs after a save
  const [stepAtFallback, setStepAtFallback] = useState<string>();
  const saveHints = useSaveHints();
  const saving = useAction();
  const step = isGuidable && !isFinished ? nextStep : undefined;

  const runAction = (action: TourAction | undefined) => action && runTourAction(action, store);
  function setTourOver(isNowOver: boolean) {
    isOver.current = isNowOver;
    setFinished(isNowOver);
  }

  function completeStep(isTargetClicked = false) {
    if (!step) return;
    const { id, onExit } = step;
    void saving.run(async () => {
      const isSaved = await saveHints((record) => markHintSeen(record, id));
      if (!isSaved || isOver.current || !onExit) return;
      if (!isTargetClicked || !OPENING_TOUR_ACTIONS.has(onExit)) runAction(onExit);
    });
  }

  function finishTour() {
    if (isOver.current) return;
    setTourOver(true);
    closeMenus();
    runAction("closeComputer");
    runAction("closeApps");
    runAction("backToChat");
    saveHints(tourCompletion).catch(ignored("the tour stays hidden until the next start"));
    store.dispatch({ type: "toggleTour", open: false });
  }

  const restart = useEffectEvent(() => {
    setTourOver(false);
    saving.clearError();
    runAction("backToChat");
  });
  useEffect(() => {
    if (isRequested) restart();
  }, [isRequested]);

  const stepId = step?.id;
  const runEntryAction = useEffectEvent(() => runAction(step?.onEnter));
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs once for each step
  useEffect(() => {
    runEntryAction();
  }, [stepId]);

  const shouldSkip = useEffectEvent(() => step?.skipIfMissing && !hasTourAnchor(step.anchor));
  const switchToFallbackAnchor = useEffectEvent(() => {
    if (!step?.fallbackAnchor || !hasTourAnchor(step.fallbackAnchor)) return false;
    setStepAtFallback(step.id);
    return true;
  });
  const skipStep = useEffectEvent(() => completeStep());
  // biome-ignore lint/correctness/useExhaustiveDependencies: waits anew for each step, and when the panel opens or closes
  useEffect(() => {
    let timer = setTimeout(() => {
      if (!shouldSkip()) return;
      runEntryAction();
      const skipIfStillMissing = () => {
        if (!shouldSkip() || switchToFallbackAnchor()) return;
        if (isComputerLoading(store)) timer = setTimeout(skipIfStillMissing, SECOND_WAIT_MS);
        else skipStep();
      };
      timer = setTimeout(skipIfStillMissing, SECOND_WAIT_MS);
    }, FIRST_WAIT_MS);
    return () => clearTimeout(timer);
  }, [stepId, isComputerOpen]);

  const handleClick = useEffectEvent(({ target }: MouseEvent) => {
    if (!step || step.staysOnClick || !(target instanceof Element)) return;
    if (target.closest(`[data-tour="${step.anchor}"]`)) completeStep(true);
  });
  useEffect(() => {
    const listener = (event: MouseEvent) => handleClick(event);
    document.addEventListener("click", listener, true);
    return () => document.removeEventListener("click", listener, true);
  }, []);

  if (!step) return null;
  const isLast = step === TOUR_STEPS.at(-1);
  return (
    <CoachMark
      anchor={(stepAtFallback === step.id && step.fallbackAnchor) || step.anchor}
      placement={step.placement}
      mascot={step.mascot}
      content={
        <>
          <p>{translate((hasTouchKeyboard() && step.touchText) || step.text)}</p>
          <ErrorLine text={saving.error && translate("onboarding.tour.error")} />
        </>
      }
      progress={isLast ? undefined : translate("onboarding.tour.progress", tourProgress(step, steps))}
      primary={
        isLast
          ? { label: translate("onboarding.tour.finish"), onClick: finishTour }
          : { label: translate("onboarding.tour.next"), onClick: () => completeStep() }
      }
      secondary={isLast ? undefined : { label: translate("onboarding.tour.skip"), onClick: finishTour }}
      onDone={finishTour}
    />
  );
}

/**
 * Returns a function that saves changes one after another, so that each builds on the one before. It resolves to false
 * if there is nothing to change.
 */
function useSaveHints() {
  const { state } = useStore();
  const saveConfig = useSaveConfig();
  const last = useRef<Promise<unknown>>(Promise.resolve());
  return (change: (record: OnboardingRecord | undefined) => OnboardingPatch | null): Promise<boolean> => {
    const saving = last.current.then(async () => {
      const patch = change(state().config?.onboarding);
      if (patch) await saveConfig(patch, { method: "PUT", timeoutMs: SAVE_TIMEOUT_MS });
      return patch !== null;
    });
    last.current = saving.catch(ignored("the next save only waits; the caller handles the rejection"));
    return saving;
  };
}

/** Whether the computer panel is open but not rendered yet, because its code loads when it first opens. */
function isComputerLoading({ state }: ReturnType<typeof useStore>): boolean {
  const { bots, selectedId, computerOpen } = state();
  return computerOpen && bots.some(({ id }) => id === selectedId) && !hasTourAnchor("computer-tabs");
}
