import { ignored } from "@shared/errors/ignored";
import "./welcome-flow.css";
import { type ReactNode, Suspense, useEffect, useEffectEvent, useRef, useState } from "react";
import { OnboardingEnginesStep } from "@/engines";
import { trackEvent } from "@/lib/analytics/analytics";
import { currentBrand } from "@/lib/brand/brand";
import { isNativeIos } from "@/lib/bridge/bridge";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { translate } from "@/lib/language/translate";
import { withViewTransition } from "@/lib/motion/view-transition";
import {
  ABOUT_YOU_DEFAULTS,
  type AboutYouQuestion,
  aboutYouLine,
  aboutYouShape,
  withoutAnswer,
} from "@/lib/onboarding/about-you";
import { setEmailGate } from "@/lib/onboarding/email-gate";
import { onboardingCompletion } from "@/lib/onboarding/onboarding-record";
import { nextWelcomeStep, previousWelcomeStep, type WelcomeStep, welcomeSteps } from "@/lib/onboarding/welcome-steps";
import { focusFirstOf } from "@/lib/overlays/focus";
import type { Bot } from "@/lib/records/bot";
import { currentIdentity } from "@/lib/session/identity";
import { useMascotLook } from "@/mascot/appearance";
import { Mascot } from "@/mascot/mascot";
import type { MascotState } from "@/mascot/states";
import { DemoReel } from "@/reel";
import { useSaveConfig } from "@/store";
import { Button } from "@/ui";
import { LayerPortal, useLayer } from "@/ui/layer";
import { StepDots } from "@/ui/step-dots";
import { type BotChanges, botChangesShape, OnboardingBotStep } from "./steps/bot-step";
import { OnboardingHelloStep } from "./steps/hello-step";
import { type FlowEnding, OnboardingLearnedStep } from "./steps/learned-step";
import { OnboardingPermissionsStep } from "./steps/permissions-step";
import { OnboardingPhoneStep } from "./steps/phone-step";
import type { StepProps, WelcomeMotion } from "./steps/step-props";
import { OnboardingYouStep } from "./steps/you-step";

const SAVE_TIMEOUT_MS = 10_000;
const NO_CHANGES: BotChanges = {};

/** The header mascot's state at the start of each step. */
const WELCOME_STEP_MOODS: Readonly<Record<WelcomeStep, MascotState>> = {
  hello: "happy",
  reel: "curious",
  permissions: "listening",
  engines: "searching",
  phone: "sending",
  bot: "celebrate",
  you: "listening",
  learned: "excited",
};

export interface WelcomeFlowProps {
  /** The bot that the user names and that learns about them. Missing while it loads, or if there is none. */
  readonly bot?: Bot;
  readonly onDone: () => void;
  /** Whether the user asked to see the flow again. */
  readonly replay?: boolean;
  /** The step to start with; ignored if it is not offered. */
  readonly initialBeat?: WelcomeStep;
  /** Fills its container instead of the window. */
  readonly embedded?: boolean;
  readonly reel?: boolean;
  /** Whether to ask for the microphone. Defaults to what the desktop window supports. */
  readonly dictation?: boolean;
  /** Whether to set up the server's engines. The platform's own needs no setup. */
  readonly engines?: boolean;
  readonly entrance?: WelcomeMotion;
}

/** The first-run dialog: greets the user, and sets up a first bot that knows them. */
export function WelcomeFlow({
  bot,
  onDone,
  replay = false,
  initialBeat = "hello",
  embedded = false,
  reel = true,
  dictation,
  engines,
  entrance = "arrive",
}: WelcomeFlowProps) {
  const { capabilities } = useCapabilities();
  const steps = welcomeSteps({
    reel,
    dictation: dictation ?? capabilities.dictation.available,
    engines,
    phone: !isNativeIos(),
    bot: ownsBots(),
  });
  const [step, setStep] = useState(steps.includes(initialBeat) ? initialBeat : "hello");
  const [mood, setMood] = useState(WELCOME_STEP_MOODS[step]);
  const [motion, setMotion] = useState<{ readonly kind: WelcomeMotion; readonly key: number }>({
    kind: "blink",
    key: 0,
  });
  // Keep the answers when the flow closes, because Escape closes it at once. They appear again if the user replays it.
  const botChanges = useKeptInput("welcome: the bot", NO_CHANGES, botChangesShape);
  const about = useKeptInput("welcome: about you", ABOUT_YOU_DEFAULTS, aboutYouShape);
  const [struckOut, setStruckOut] = useState<readonly string[]>([]);
  const ending = useRef<FlowEnding>(undefined);
  const card = useRef<HTMLDivElement>(null);
  const saveConfig = useSaveConfig();

  const bump = (kind: WelcomeMotion) => setMotion(({ key }) => ({ kind, key: key + 1 }));
  const playEntrance = useEffectEvent(() => bump(entrance));
  useEffect(() => {
    const frame = requestAnimationFrame(() => playEntrance());
    return () => cancelAnimationFrame(frame);
  }, []);

  const trackStep = useEffectEvent(() => trackEvent("onboarding_step", { step, replay }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the focus moves whenever another step shows
  useEffect(() => {
    trackStep();
    if (card.current) focusStep(card.current);
  }, [step]);

  function goTo(next: WelcomeStep) {
    withViewTransition(() => {
      setStep(next);
      setMood(WELCOME_STEP_MOODS[next]);
      bump("switch");
    });
  }

  function continueToNextStep() {
    const next = nextWelcomeStep(steps, step);
    if (next) goTo(next);
    else finishFlow("completed");
  }

  function finishFlow(reason: "completed" | "skipped") {
    if (ending.current) return;
    ending.current = reason;
    if (reason === "completed") about.discard();
    // Forget an unsaved name and colour. By the next replay, the user may have changed them elsewhere.
    botChanges.change(({ instruction }) => (instruction ? { instruction } : NO_CHANGES));
    trackEvent("onboarding_completed", { reason, at: step, replay });
    setEmailGate("submitted");
    onDone();
    saveConfig(onboardingCompletion(), { method: "PUT", timeoutMs: SAVE_TIMEOUT_MS }).catch(
      ignored("the email gate keeps the flow closed"),
    );
  }

  function strikeOut(question: AboutYouQuestion) {
    setStruckOut([...struckOut, aboutYouLine(about.value, question)]);
    about.change((answers) => withoutAnswer(answers, question));
  }

  const stepProps: StepProps = { onNext: continueToNextStep, setMascot: setMood, bump };
  function stepContent(): ReactNode {
    switch (step) {
      case "hello":
        return <OnboardingHelloStep {...stepProps} />;
      case "reel":
        return <DemoReel onNext={continueToNextStep} setMascot={setMood} />;
      case "permissions":
        return <OnboardingPermissionsStep {...stepProps} />;
      case "engines":
        return <OnboardingEnginesStep {...stepProps} />;
      case "phone":
        return <OnboardingPhoneStep {...stepProps} />;
      case "bot":
        return <OnboardingBotStep {...stepProps} bot={bot} changes={botChanges.value} onChange={botChanges.change} />;
      case "you":
        return <OnboardingYouStep {...stepProps} botName={bot?.name} about={about.value} onChange={about.change} />;
      case "learned":
        return (
          <OnboardingLearnedStep
            {...stepProps}
            bot={bot}
            about={about.value}
            struckOut={struckOut}
            ending={ending}
            onStrikeOut={strikeOut}
          />
        );
    }
  }

  const previous = previousWelcomeStep(steps, step);
  const index = steps.indexOf(step);
  const progress = translate("onboarding.progress", { current: index + 1, total: steps.length });
  return (
    <WelcomeDialog card={card} embedded={embedded} onSkip={() => finishFlow("skipped")}>
      <WelcomeHeader step={step} mood={mood} motion={motion} />
      <div key={step}>
        <Suspense>{stepContent()}</Suspense>
      </div>
      {/* Stays in view at the card's bottom while a step that is taller than the window scrolls under it. */}
      <footer className="sticky bottom-0 z-1 mt-3 grid grid-cols-[1fr_auto_1fr] items-center gap-3 bg-card pt-3 pb-5 md:pb-8">
        {previous ? (
          <Button variant="plain" className="-ml-2.5 justify-self-start" onClick={() => goTo(previous)}>
            {translate("onboarding.back")}
          </Button>
        ) : (
          <span />
        )}
        {/* The reel has dots of its own, for its scenes. */}
        {step === "reel" ? <span /> : <StepDots items={steps.map((id) => ({ id }))} index={index} />}
        <span aria-live="polite" className="justify-self-end text-ink-secondary text-xs">
          {progress}
        </span>
      </footer>
    </WelcomeDialog>
  );
}

/**
 * Whether the user has bots of their own. Invited people share the account's bots: setting one up here would rename it
 * for everybody, and replace what it knows about its owner.
 */
function ownsBots(): boolean {
  const role = currentIdentity()?.accounts[0]?.role;
  return role !== "admin" && role !== "member";
}

interface WelcomeDialogProps {
  readonly card: React.RefObject<HTMLDivElement | null>;
  readonly embedded: boolean;
  readonly onSkip: () => void;
  readonly children: ReactNode;
}

function WelcomeDialog({ card, embedded, onSkip, children }: WelcomeDialogProps) {
  const backdrop = useRef<HTMLDivElement>(null);
  useLayer({ panel: card, backdrop, focus: "none", onClose: onSkip });
  const dialog = (
    <div ref={backdrop} className={embedded ? "relative h-full w-full" : "fixed inset-0 z-50"}>
      {/* Covers the backdrop, because pressing that would close the layer, and so skip the flow. */}
      <div className="flex h-full items-center justify-center bg-app p-3 md:px-8">
        <div
          ref={card}
          role="dialog"
          aria-modal="true"
          aria-label={translate("onboarding.dialog")}
          tabIndex={-1}
          className="welcome-card relative max-h-full w-full max-w-150 scroll-pb-20 overflow-y-auto rounded-xl bg-card px-5 pt-5 shadow-lg outline-none md:px-8 md:pt-8"
        >
          <Button
            variant="plain"
            className="absolute top-2.5 right-2.5 z-1 text-sm md:top-9.5 md:right-5.5"
            onClick={onSkip}
          >
            {translate("onboarding.skipTour")}
          </Button>
          {children}
        </div>
      </div>
    </div>
  );
  return embedded ? dialog : <LayerPortal>{dialog}</LayerPortal>;
}

interface WelcomeHeaderProps {
  readonly step: WelcomeStep;
  readonly mood: string;
  readonly motion: { readonly kind: WelcomeMotion; readonly key: number };
}

function WelcomeHeader({ step, mood, motion }: WelcomeHeaderProps) {
  const look = useMascotLook();
  const { name, logo } = currentBrand();
  const isHello = step === "hello";
  const title = (
    <h2 className="welcome-title wrap-break-word text-balance font-semibold text-2xl">{welcomeStepTitle(step)}</h2>
  );
  return (
    <header
      className={
        isHello
          ? "mt-6 mb-5 flex flex-col items-center gap-4 text-center"
          : "mt-6 mb-5 flex items-center gap-3 md:mt-0 md:pr-36"
      }
    >
      <span className="welcome-nibb flex-none">
        {isHello && logo ? (
          <img src={logo} alt={name} className="size-18 object-contain" />
        ) : (
          <Mascot
            look={look}
            color="green"
            state={mood}
            motion={motion.kind}
            motionKey={motion.key}
            size={isHello ? 72 : 40}
            label={name}
          />
        )}
      </span>
      {title}
    </header>
  );
}

function welcomeStepTitle(step: WelcomeStep): string {
  switch (step) {
    case "hello":
      return translate("onboarding.welcome", { app: currentBrand().name });
    case "reel":
      return translate("onboarding.reel.title");
    case "permissions":
      return translate("onboarding.perms.title");
    case "engines":
      return translate("onboarding.engines.title");
    case "phone":
      return translate("onboarding.phone.title");
    case "bot":
      return translate("onboarding.bot.title");
    case "you":
      return translate("onboarding.you.title");
    case "learned":
      return translate("onboarding.learned.title");
  }
}

/** Focuses the step's first field, else its main button. The focus stays on a control that the last step had too. */
function focusStep(card: HTMLElement): void {
  const { activeElement } = document;
  if (activeElement !== card && card.contains(activeElement)) return;
  const field = card.querySelector<HTMLElement>("input, textarea, select");
  focusFirstOf([field, card.querySelector("[data-primary]"), card]);
  // Typing replaces a suggested name.
  if (field instanceof HTMLInputElement) field.select();
}
