import { Apple, Smartphone } from "lucide-react";
import type { ReactNode } from "react";
import { trackEvent } from "@/lib/analytics/analytics";
import { translate } from "@/lib/language/translate";
import { openExternalLink } from "@/lib/links/open-link";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Plate } from "@/ui";
import { OnboardingPrimaryButton, OnboardingSecondaryButton, staggerStyle } from "@/ui/onboarding-controls";
import type { StepProps } from "./step-props";

/** Offers the phone apps. */
export function OnboardingPhoneStep({ onNext, bump }: StepProps) {
  const { androidAppUrl, iosAppUrl, webUrl } = APP_CONFIG;

  function openAppStore(address: string, event: string) {
    trackEvent(event);
    bump("success");
    openExternalLink(address || `${webUrl}/phone-app`);
  }
  function skip() {
    trackEvent("phone_setup_skipped");
    onNext();
  }

  return (
    <div className="stagger">
      <div className="animate-rise">
        <p className="text-ink-secondary text-lg">{translate("onboarding.phone.intro")}</p>
        <div className="my-5 divide-y rounded-lg border">
          <WelcomeOptionRow
            index={1}
            icon={<Smartphone />}
            label={translate("onboarding.phone.android")}
            onClick={() => openAppStore(androidAppUrl, "phone_store_android")}
          />
          <WelcomeOptionRow
            index={2}
            icon={<Apple />}
            label={translate("onboarding.phone.ios")}
            onClick={() => openAppStore(iosAppUrl, "phone_store_ios")}
          />
        </div>
        <div className="flex flex-col gap-2">
          <OnboardingPrimaryButton onClick={onNext}>{translate("onboarding.phone.continue")}</OnboardingPrimaryButton>
          <OnboardingSecondaryButton onClick={skip}>{translate("onboarding.phone.skip")}</OnboardingSecondaryButton>
        </div>
      </div>
    </div>
  );
}

interface WelcomeOptionRowProps {
  readonly index: number;
  readonly icon: ReactNode;
  readonly label: string;
  readonly onClick: () => void;
}

function WelcomeOptionRow({ index, icon, label, onClick }: WelcomeOptionRowProps) {
  return (
    <button
      type="button"
      className="flex w-full items-center gap-3 p-3 text-start font-medium -outline-offset-2 transition-colors first:rounded-t-lg last:rounded-b-lg hover:bg-raised active:bg-raised-hover"
      style={staggerStyle(index)}
      onClick={onClick}
    >
      <Plate tone="accent" size="large">
        {icon}
      </Plate>
      <span className="min-w-0">{label}</span>
    </button>
  );
}
