import type { MessageKey } from "@/lib/language/translate";
import { hintSeen, type OnboardingPatch } from "@/lib/onboarding/onboarding-record";
import type { OnboardingRecord } from "@/lib/records/config";
import type { MascotState } from "@/mascot/states";
import type { TourAnchor } from "./anchors";
import type { CardPlacement } from "./coach-mark-layout";
import type { TourAction } from "./tour-actions";

export interface TourStep {
  /** Stored among the hints that the user has seen. */
  readonly id: string;
  readonly text: MessageKey;
  /** The text on devices with an on-screen keyboard, where Enter inserts a line break. */
  readonly touchText?: MessageKey;
  readonly anchor: TourAnchor;
  readonly placement: CardPlacement;
  readonly mascot: MascotState;
  /**
   * Whether the tour skips the step if the anchor does not appear within a short time. Otherwise, the step waits for
   * it.
   */
  readonly skipIfMissing?: boolean;
  /** The anchor to point at instead, if `skipIfMissing` would skip the step. */
  readonly fallbackAnchor?: TourAnchor;
  /** Whether a click on the anchor does not end the step. */
  readonly staysOnClick?: boolean;
  /**
   * Whether the phone layout omits the step, because it lacks the anchor. Later steps must open their part of the
   * screen themselves, in case this one is omitted.
   */
  readonly isDesktopOnly?: boolean;
  readonly onEnter?: TourAction;
  readonly onExit?: TourAction;
}

export const TOUR_STEPS: readonly TourStep[] = [
  {
    id: "tour.composer",
    text: "onboarding.tour.composer",
    touchText: "onboarding.tour.composerTouch",
    anchor: "composer",
    placement: "above",
    mascot: "happy",
  },
  {
    id: "tour.model",
    isDesktopOnly: true,
    text: "onboarding.tour.model",
    anchor: "model",
    placement: "below",
    mascot: "curious",
  },
  {
    id: "tour.computer",
    isDesktopOnly: true,
    text: "onboarding.tour.computer",
    anchor: "computer",
    placement: "below",
    mascot: "working",
    onExit: "openComputer",
  },
  {
    id: "tour.computer-browser",
    text: "onboarding.tour.computer-browser",
    anchor: "computer-browser",
    fallbackAnchor: "computer-tabs",
    skipIfMissing: true,
    placement: "below",
    mascot: "curious",
    onEnter: "openComputer",
    onExit: "closeComputer",
  },
  {
    id: "tour.tools",
    isDesktopOnly: true,
    text: "onboarding.tour.tools",
    anchor: "tools",
    placement: "right",
    mascot: "curious",
    onExit: "openTools",
  },
  {
    id: "tour.apps",
    isDesktopOnly: true,
    text: "onboarding.tour.apps",
    anchor: "nav-apps",
    skipIfMissing: true,
    placement: "right",
    mascot: "happy",
    onEnter: "openTools",
    onExit: "openApps",
  },
  {
    id: "tour.apps-panel",
    text: "onboarding.tour.apps-panel",
    anchor: "apps-panel",
    placement: "below",
    mascot: "proud",
    staysOnClick: true,
    onEnter: "openApps",
    onExit: "closeApps",
  },
  {
    id: "tour.automations",
    isDesktopOnly: true,
    text: "onboarding.tour.automations",
    anchor: "nav-automations",
    skipIfMissing: true,
    placement: "right",
    mascot: "happy",
    onEnter: "openTools",
    onExit: "openAutomations",
  },
  {
    id: "tour.automations-page",
    text: "onboarding.tour.automations-page",
    anchor: "automations-page",
    placement: "below",
    mascot: "drowsy",
    staysOnClick: true,
    onEnter: "openAutomations",
    onExit: "backToChat",
  },
  {
    id: "tour.done",
    text: "onboarding.tour.done",
    anchor: "composer",
    placement: "above",
    mascot: "celebrate",
    staysOnClick: true,
  },
];

export const PHONE_TOUR_STEPS = TOUR_STEPS.filter(({ isDesktopOnly }) => !isDesktopOnly);

/** The first step that the user has not seen; undefined once the tour is done. */
export function nextTourStep(record: OnboardingRecord | undefined, steps = TOUR_STEPS): TourStep | undefined {
  return steps.find(({ id }) => !hintSeen(record, id));
}

/** The last step, which ends the tour, is not counted. */
export function tourProgress(step: TourStep, steps: readonly TourStep[]): { current: number; total: number } {
  return { current: steps.indexOf(step) + 1, total: steps.length - 1 };
}

/** The patch that marks all steps as seen. */
export function tourCompletion(record: OnboardingRecord | undefined): OnboardingPatch {
  const seen = new Set([...(record?.hintsSeen ?? []), ...TOUR_STEPS.map(({ id }) => id)]);
  return { onboarding: { hintsSeen: [...seen] } };
}
