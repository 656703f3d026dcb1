export type WelcomeStep = "hello" | "reel" | "permissions" | "engines" | "phone" | "bot" | "you" | "learned";

export interface WelcomeOffer {
  readonly reel: boolean;
  readonly dictation: boolean;
  /** Whether the server runs engines that the user sets up; false by default. */
  readonly engines?: boolean;
  /** Whether to promote the phone app; false inside that app. */
  readonly phone?: boolean;
  /** Whether the user sets up the first bot; true by default. */
  readonly bot?: boolean;
}

export function welcomeSteps({
  reel,
  dictation,
  engines = false,
  phone = true,
  bot = true,
}: WelcomeOffer): readonly WelcomeStep[] {
  const steps: readonly (WelcomeStep | false)[] = [
    "hello",
    reel && "reel",
    dictation && "permissions",
    engines && "engines",
    phone && "phone",
    bot && "bot",
    bot && "you",
    bot && "learned",
  ];
  return steps.filter((step) => step !== false);
}

export function nextWelcomeStep(steps: readonly WelcomeStep[], step: WelcomeStep): WelcomeStep | null {
  const index = steps.indexOf(step);
  return index < 0 ? null : (steps[index + 1] ?? null);
}

export function previousWelcomeStep(steps: readonly WelcomeStep[], step: WelcomeStep): WelcomeStep | null {
  return steps[steps.indexOf(step) - 1] ?? null;
}
