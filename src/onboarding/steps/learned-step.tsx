import { Check, X } from "lucide-react";
import { type RefObject, useEffect, useEffectEvent } from "react";
import { botDraftId } from "@/lib/drafts/draft";
import { appendToDraft } from "@/lib/drafts/drafts";
import { isComposerField } from "@/lib/drafts/focus-composer";
import { isSendKey } from "@/lib/keyboard/send-key";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import {
  type AboutYou,
  type AboutYouQuestion,
  learnedFacts,
  starterMessage,
  withAboutYou,
} from "@/lib/onboarding/about-you";
import type { Bot } from "@/lib/records/bot";
import { BotAvatar } from "@/mascot";
import { useAppStore, useStore } from "@/store";
import type { AppStore } from "@/store/app-store";
import { ErrorLine, IconButton } from "@/ui";
import { OnboardingPrimaryButton, OnboardingSecondaryButton, staggerStyle } from "@/ui/onboarding-controls";
import type { StepProps } from "./step-props";
import { useEditBot } from "./use-edit-bot";

/** How the flow has ended; undefined while it is open. */
export type FlowEnding = "completed" | "skipped" | undefined;

interface LearnedStepProps extends StepProps {
  readonly bot: Bot | undefined;
  readonly about: AboutYou;
  /** The lines that the user has removed here. An earlier run of the flow may have added them to the soul. */
  readonly struckOut: readonly string[];
  readonly onStrikeOut: (question: AboutYouQuestion) => void;
  readonly ending: RefObject<FlowEnding>;
}

/** Shows what the bot learned about the user, and saves it to the bot's soul. */
export function OnboardingLearnedStep(props: LearnedStepProps) {
  const { bot, about, struckOut, onStrikeOut, ending, onNext, setMascot, bump } = props;
  const isLoading = useAppStore(({ hydrated }) => !hydrated) && !bot;
  const saving = useAction({ title: translate("onboarding.learned.title") });
  const editBot = useEditBot();
  const store = useStore();
  const facts = learnedFacts(about);
  const hasLines = facts.length > 0;
  const name = bot?.name || translate("onboarding.learned.yourTeammate");

  const updateMascot = useEffectEvent(() => {
    setMascot(hasLines ? "excited" : "happy");
    bump(hasLines ? "celebrate" : "blink");
  });
  useEffect(() => updateMascot(), []);

  async function saveLearnedFacts() {
    if (!hasLines && struckOut.length === 0) return;
    const botId = bot?.id ?? (await firstBotId(store));
    if (botId !== undefined) await editBot(botId, {}, (soul) => withAboutYou(soul, about, struckOut) ?? soul);
  }
  // This step tells the user that the facts are saved, so save them even if the user skips the rest of the flow.
  const saveIfSkipped = useEffectEvent(() => {
    if (bot && ending.current === "skipped") void saving.run(saveLearnedFacts);
  });
  useEffect(() => () => saveIfSkipped(), []);

  function continueToNextStep() {
    const starter = starterMessage(about);
    if (bot && starter) {
      appendToDraft(botDraftId(bot.id, bot.threadId), starter);
      ignoreEnterAfter(starter);
    }
    onNext();
  }
  /** Continues to the next step, and saves once the bots have loaded. If that fails, a notice offers a retry. */
  function finishAnyway() {
    void saving.run(saveLearnedFacts);
    onNext();
  }

  function finishLabel(): string {
    if (saving.isRunning) return translate("onboarding.learned.saving");
    return translate(hasLines ? "onboarding.learned.looksRight" : "onboarding.learned.letsGo");
  }

  return (
    <div className="stagger flex flex-col gap-5">
      <div className="flex animate-rise items-end gap-3" style={staggerStyle(0)}>
        <BotAvatar bot={{ color: "green", ...bot, name, avatarCrop: "mascot" }} state="happy" size={44} />
        <p className="min-w-0 rounded-xl rounded-bl-xs bg-inset px-3.5 py-2.5 text-lg">
          {translate(hasLines ? "onboarding.learned.heard" : "onboarding.learned.nothing")}
        </p>
      </div>
      {hasLines && (
        <div className="animate-rise" style={staggerStyle(1)}>
          <ul aria-label={translate("onboarding.learned.listAria")} className="divide-y rounded-lg border">
            {facts.map(({ from, text }) => (
              <li key={from} className="flex items-center gap-3 py-1.5 pr-1.5 pl-3">
                <Check className="text-success" />
                <span className="wrap-anywhere min-w-0 flex-1">{text}</span>
                <IconButton
                  icon={<X />}
                  label={translate("onboarding.learned.forgetAria", { line: text })}
                  hint={translate("onboarding.learned.forget")}
                  onClick={() => onStrikeOut(from)}
                />
              </li>
            ))}
          </ul>
          {bot && <p className="mt-2 text-ink-secondary text-sm">{translate("onboarding.learned.saved", { name })}</p>}
        </div>
      )}
      <div className="flex animate-rise flex-col gap-2" style={staggerStyle(2)}>
        <ErrorLine text={saving.error && translate("onboarding.learned.failed", { name })} />
        <OnboardingPrimaryButton
          busy={saving.isRunning || isLoading}
          onClick={() => saving.run(saveLearnedFacts, continueToNextStep)}
        >
          {finishLabel()}
        </OnboardingPrimaryButton>
        {(saving.error || isLoading) && (
          <OnboardingSecondaryButton onClick={finishAnyway}>
            {translate("onboarding.learned.finishAnyway")}
          </OnboardingSecondaryButton>
        )}
      </div>
    </div>
  );
}

/**
 * Ignores Enter in the message box while its text ends with `beginning`, the half sentence that the user is to complete.
 * The message box has the focus when the tour starts, so Enter would send it instead of continuing the tour.
 */
function ignoreEnterAfter(beginning: string): void {
  const ignoreEnter = (event: KeyboardEvent) => {
    if (!isComposerField(event.target) || !event.target.value.endsWith(beginning) || !isSendKey(event)) return;
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener("keydown", ignoreEnter, true);
}

/** Resolves with the first bot's id once the bots have loaded. */
async function firstBotId({ state, subscribe }: AppStore): Promise<string | undefined> {
  await new Promise<void>((resolve) => {
    const stop = subscribe(resolveWhenLoaded);
    function resolveWhenLoaded() {
      if (!state().hydrated) return;
      stop();
      resolve();
    }
    resolveWhenLoaded();
  });
  return state().bots.find(({ hidden }) => !hidden)?.id;
}
