import { ignored } from "@shared/errors/ignored";
import { Check, Mic } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { reportIfSettingsPageFails } from "@/lib/links/open-settings-page";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { Button, Plate } from "@/ui";
import { OnboardingPrimaryButton, OnboardingSecondaryButton, staggerStyle } from "@/ui/onboarding-controls";
import type { StepProps } from "./step-props";

const POLL_INTERVAL_MS = 2000;

/** Offers to allow the microphone. The user can also do that in the system's settings, so the status is polled. */
export function OnboardingPermissionsStep({ onNext, bump }: StepProps) {
  const [mic, setMic] = useState("");
  const isGranted = mic === "granted";

  const celebratePermission = useEffectEvent(() => bump("success"));
  useEffect(() => {
    if (isGranted) celebratePermission();
  }, [isGranted]);
  useEffect(() => pollWhileVisible(() => readMicStatus(setMic), POLL_INTERVAL_MS, { immediately: true }), []);

  async function requestMicrophone() {
    await desktopBridge()?.permRequestMic?.().catch(ignored("the status shows the outcome"));
    readMicStatus(setMic);
  }

  function renderAction() {
    if (isGranted)
      return <Check role="img" aria-label={translate("onboarding.engines.ready")} className="text-success" />;
    if (mic === "denied" || mic === "restricted") {
      return (
        <Button onClick={() => reportIfSettingsPageFails(desktopBridge()?.permOpenSettings?.("mic"))}>
          {translate("onboarding.perms.openSettings")}
        </Button>
      );
    }
    return <Button onClick={requestMicrophone}>{translate("onboarding.perms.enable")}</Button>;
  }

  return (
    <>
      <p className="text-ink-secondary text-lg">{translate("onboarding.perms.intro")}</p>
      <div className="stagger">
        <div className="my-5 flex animate-rise items-center gap-3 rounded-lg border p-3" style={staggerStyle(1)}>
          <Plate size="large">
            <Mic />
          </Plate>
          <div className="min-w-0 flex-1">
            <p className="font-medium">{translate("onboarding.perms.mic")}</p>
            <p className="text-ink-secondary text-sm">{translate("onboarding.perms.micDetail")}</p>
          </div>
          {renderAction()}
        </div>
      </div>
      <div className="flex flex-col gap-2">
        <OnboardingPrimaryButton onClick={onNext}>{translate("onboarding.continue")}</OnboardingPrimaryButton>
        <OnboardingSecondaryButton onClick={onNext}>{translate("onboarding.skip")}</OnboardingSecondaryButton>
      </div>
    </>
  );
}

function readMicStatus(receive: (mic: string) => void): void {
  desktopBridge()
    ?.permStatus?.()
    .then(({ mic }) => receive(mic))
    .catch(ignored("the next poll asks again"));
}
