import { useEffect, useEffectEvent } from "react";
import { z } from "zod";
import { BOT_FIELD_LIMITS } from "@/lib/bots/field-limits";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { changeStandingInstruction, STANDING_INSTRUCTION_LIMIT } from "@/lib/onboarding/about-you";
import type { Bot } from "@/lib/records/bot";
import { BotAvatar } from "@/mascot";
import { MASCOT_COLORS } from "@/mascot/colors";
import { useAppStore } from "@/store";
import { ErrorLine, Field, TextField } from "@/ui";
import { OnboardingPrimaryButton, OnboardingSecondaryButton, staggerStyle } from "@/ui/onboarding-controls";
import { onEnter } from "./on-enter";
import type { StepProps } from "./step-props";
import { useEditBot } from "./use-edit-bot";

const CELEBRATION_MS = 1600;

const text = z.string().optional();
export const botChangesShape = z.object({ name: text, color: text, instruction: text, savedInstruction: text });

/**
 * The user's unsaved input, and the instruction that this step has saved, which they can still change. The flow keeps
 * them, because the bot may load while this step is already shown.
 */
export type BotChanges = Readonly<z.infer<typeof botChangesShape>>;

interface BotStepProps extends StepProps {
  readonly bot: Bot | undefined;
  readonly changes: BotChanges;
  readonly onChange: (change: (changes: BotChanges) => BotChanges) => void;
}

/** Names and colours the first bot, and gives it one standing instruction. */
export function OnboardingBotStep({ bot, changes, onChange, onNext, setMascot, bump }: BotStepProps) {
  const isLoading = useAppStore(({ hydrated }) => !hydrated) && !bot;
  const saving = useAction({ title: translate("onboarding.bot.title") });
  const editBot = useEditBot();
  const { name = bot?.name ?? "", color = bot?.color ?? "green", savedInstruction = "" } = changes;
  const { instruction = savedInstruction } = changes;
  const changeBot = (changed: BotChanges) => onChange((before) => ({ ...before, ...changed }));

  const celebrate = useEffectEvent(() => bump("celebrate"));
  const calmDown = useEffectEvent(() => setMascot("happy"));
  useEffect(() => {
    celebrate();
    const timer = setTimeout(() => calmDown(), CELEBRATION_MS);
    return () => clearTimeout(timer);
  }, []);

  async function saveBot() {
    if (!bot) return;
    const newName = name.trim();
    const fields = {
      ...(newName && newName !== bot.name && { name: newName }),
      ...(color !== bot.color && { color }),
    };
    const newInstruction = instruction.trim();
    await editBot(
      bot.id,
      fields,
      newInstruction !== savedInstruction
        ? (soul) => changeStandingInstruction(soul, savedInstruction, newInstruction)
        : undefined,
    );
    onChange((newest) => ({ ...(newest !== changes && newest), savedInstruction: newInstruction }));
  }
  /**
   * Continues to the next step and retries saving in the background. If that fails too, a notice offers another retry.
   */
  function finishAnyway() {
    void saving.run(saveBot);
    onNext();
  }
  const submit = () => !isLoading && void saving.run(saveBot, onNext);

  if (!bot && !isLoading) {
    return (
      <>
        <p className="mb-5 text-ink-secondary text-lg">{translate("app.empty.noBots")}</p>
        <OnboardingPrimaryButton onClick={onNext}>{translate("onboarding.continue")}</OnboardingPrimaryButton>
      </>
    );
  }
  return (
    <div className="stagger flex flex-col gap-5">
      <p className="animate-rise text-ink-secondary text-lg" style={staggerStyle(0)}>
        {translate("onboarding.bot.intro")}
      </p>
      <div className="flex animate-rise items-center gap-4" style={staggerStyle(1)}>
        <BotAvatar
          bot={{ ...bot, name, color, avatarCrop: "mascot" }}
          state="happy"
          size={64}
          label={name.trim() || bot?.name || translate("onboarding.learned.yourTeammate")}
        />
        <div className="min-w-0 flex-1">
          <Field label={translate("onboarding.bot.name")}>
            {(id) => (
              <TextField
                id={id}
                maxLength={BOT_FIELD_LIMITS.name}
                placeholder={bot?.name}
                value={name}
                onChange={({ target }) => changeBot({ name: target.value })}
                onKeyDown={onEnter(submit)}
              />
            )}
          </Field>
        </div>
      </div>
      <div className="animate-rise" style={staggerStyle(2)}>
        <p className="mb-2 font-medium">{translate("onboarding.bot.color")}</p>
        <ColorSwatches
          color={color}
          onChoose={(next) => {
            changeBot({ color: next });
            bump("customize");
          }}
        />
      </div>
      <div className="animate-rise" style={staggerStyle(3)}>
        <Field label={translate("onboarding.bot.soul")}>
          {(id) => (
            <TextField
              id={id}
              maxLength={STANDING_INSTRUCTION_LIMIT}
              placeholder={translate("onboarding.bot.soulPlaceholder")}
              value={instruction}
              onChange={({ target }) => changeBot({ instruction: target.value })}
              onKeyDown={onEnter(submit)}
            />
          )}
        </Field>
        <ErrorLine text={saving.error && translate("onboarding.bot.error")} />
      </div>
      <div className="flex animate-rise flex-col gap-2" style={staggerStyle(4)}>
        <OnboardingPrimaryButton busy={saving.isRunning || isLoading} onClick={submit}>
          {saving.isRunning ? translate("onboarding.bot.saving") : translate("onboarding.continue")}
        </OnboardingPrimaryButton>
        {saving.error && (
          <OnboardingSecondaryButton onClick={finishAnyway}>
            {translate("onboarding.bot.finishAnyway")}
          </OnboardingSecondaryButton>
        )}
        {isLoading && (
          <OnboardingSecondaryButton onClick={onNext}>{translate("onboarding.skip")}</OnboardingSecondaryButton>
        )}
      </div>
    </div>
  );
}

interface ColorSwatchesProps {
  readonly color: string;
  readonly onChoose: (color: string) => void;
}

function ColorSwatches({ color, onChoose }: ColorSwatchesProps) {
  return (
    <div role="radiogroup" aria-label={translate("onboarding.bot.color")} className="flex flex-wrap gap-3">
      {Object.entries(MASCOT_COLORS).map(([id, background]) => (
        <input
          key={id}
          type="radio"
          name="bot-color"
          aria-label={translate("onboarding.bot.colorAria", { color: id })}
          checked={id === color}
          className="size-7 cursor-pointer appearance-none rounded-full outline-offset-3 ring-ink ring-offset-2 ring-offset-card transition-shadow checked:ring-2"
          style={{ background }}
          onChange={() => onChoose(id)}
        />
      ))}
    </div>
  );
}
