import { useState } from "react";
import { trackEvent } from "@/lib/analytics/analytics";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { useAppStore, useSaveConfig } from "@/store";
import { ErrorLine, TextField } from "@/ui";
import { OnboardingPrimaryButton, OnboardingSecondaryButton, staggerStyle } from "@/ui/onboarding-controls";
import { onEnter } from "./on-enter";
import type { StepProps } from "./step-props";

const SAVE_TIMEOUT_MS = 10_000;

/** Asks for the user's name. */
export function OnboardingHelloStep({ onNext }: StepProps) {
  const savedName = useAppStore(({ config }) => config?.profile?.name ?? "");
  const [typed, setTyped] = useState<string>();
  const saving = useAction();
  const saveConfig = useSaveConfig();
  const name = (typed ?? savedName).trim();

  async function saveName() {
    await saveConfig({ profile: { name } }, { method: "PUT", timeoutMs: SAVE_TIMEOUT_MS });
    trackEvent("intro_named");
  }
  function submit() {
    if (name) void saving.run(saveName, onNext);
  }
  function skip() {
    trackEvent("intro_skipped");
    onNext();
  }

  return (
    <div className="stagger flex flex-col gap-4">
      <p className="animate-rise text-balance text-center text-ink-secondary text-lg" style={staggerStyle(0)}>
        {translate("onboarding.intro")}
      </p>
      <div className="animate-rise" style={staggerStyle(1)}>
        <TextField
          label={translate("onboarding.name")}
          placeholder={translate("onboarding.name")}
          autoComplete="name"
          className="h-10! text-lg"
          value={typed ?? savedName}
          onChange={({ target }) => setTyped(target.value)}
          onKeyDown={onEnter(submit)}
        />
        <ErrorLine text={saving.error && translate("onboarding.profile.error")} />
      </div>
      <div className="flex animate-rise flex-col gap-2" style={staggerStyle(2)}>
        <OnboardingPrimaryButton disabled={!name} busy={saving.isRunning} onClick={submit}>
          {translate("onboarding.continue")}
        </OnboardingPrimaryButton>
        <OnboardingSecondaryButton onClick={skip}>{translate("onboarding.maybeLater")}</OnboardingSecondaryButton>
      </div>
    </div>
  );
}
