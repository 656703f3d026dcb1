import { MessagesSquare, ShieldCheck, Smartphone, Zap } from "lucide-react";
import { currentBrand } from "@/lib/brand/brand";
import { translate } from "@/lib/language/translate";
import { Button, ErrorLine, Plate } from "@/ui";
import { PhoneMockup } from "./phone-mockup";
import { type PairingVariant, StepButton, StepHeader } from "./step-layout";
import type { PhonePairingController } from "./use-phone-pairing";

const VALUE_POINTS = [
  { icon: <MessagesSquare />, title: "phone.value.chats", detail: "phone.value.chatsDetail" },
  { icon: <Zap />, title: "phone.value.approvals", detail: "phone.value.approvalsDetail" },
  { icon: <ShieldCheck />, title: "phone.value.private", detail: "phone.value.privateDetail" },
] as const;

interface IntroStepProps {
  readonly controller: PhonePairingController;
  readonly variant: PairingVariant;
  readonly onSkip?: (() => void) | undefined;
}

export function IntroStep({ controller, variant, onSkip }: IntroStepProps) {
  const hasDevices = (controller.state?.devices.length ?? 0) > 0;
  const pairLabel = hasDevices ? "phone.intro.pairAnother" : "phone.intro.pair";
  return (
    <div className="grid gap-5">
      <StepHeader
        icon={<Smartphone />}
        tone="accent"
        title={translate("phone.intro.title", { app: currentBrand().name })}
      >
        {translate("phone.intro.detail")}
      </StepHeader>
      <PhonePairingIntro />
      <div>
        <StartButton controller={controller} label={variant === "settings" ? pairLabel : "phone.intro.setUp"} />
        <ErrorLine text={controller.error ?? ""} />
      </div>
      {variant === "onboarding" && <SkipOption controller={controller} onSkip={onSkip} />}
    </div>
  );
}

/** The introduction for a page that has a title of its own. */
export function CompactIntroStep({ controller, onSkip }: Omit<IntroStepProps, "variant">) {
  return (
    <div className="grid gap-5">
      <p className="max-w-120 text-ink-secondary text-lg">{translate("phone.intro.detail")}</p>
      <div className="grid items-center gap-6 sm:grid-cols-[200px_1fr]">
        <PhoneMockup className="mx-auto" />
        <ul className="grid gap-4">
          {VALUE_POINTS.map(({ icon, title, detail }) => (
            <li key={title} className="flex items-start gap-3">
              <Plate size="medium">{icon}</Plate>
              <div className="min-w-0">
                <div className="font-medium">{translate(title)}</div>
                <p className="text-ink-secondary text-sm">{translate(detail)}</p>
              </div>
            </li>
          ))}
        </ul>
      </div>
      <div>
        <StartButton controller={controller} label="phone.intro.setUp" className="w-full" />
        <ErrorLine text={controller.error ?? ""} />
      </div>
      <SkipOption controller={controller} onSkip={onSkip} />
    </div>
  );
}

/** Explains why to pair a device. */
function PhonePairingIntro() {
  return (
    <ul className="grid gap-3 sm:grid-cols-3 sm:gap-4">
      {VALUE_POINTS.map(({ icon, title, detail }) => (
        <li key={title} className="rounded-lg border p-3">
          <span aria-hidden="true" className="text-ink-secondary">
            {icon}
          </span>
          <div className="mt-2 font-medium">{translate(title)}</div>
          <p className="mt-0.5 text-ink-secondary text-sm">{translate(detail)}</p>
        </li>
      ))}
    </ul>
  );
}

interface StartButtonProps {
  readonly controller: PhonePairingController;
  readonly label: "phone.intro.pair" | "phone.intro.pairAnother" | "phone.intro.setUp";
  readonly className?: string;
}

function StartButton({ controller, label, className }: StartButtonProps) {
  const { state, busy, accountBusy, start } = controller;
  return (
    <StepButton className={className} disabled={!state || busy || accountBusy} onClick={start}>
      {translate(label)}
    </StepButton>
  );
}

function SkipOption({ controller, onSkip }: Omit<IntroStepProps, "variant">) {
  function skip() {
    controller.skip();
    onSkip?.();
  }
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1 border-t pt-4">
      <Button onClick={skip}>{translate("phone.intro.notNow")}</Button>
      <p className="text-ink-secondary text-sm">{translate("phone.intro.resume")}</p>
    </div>
  );
}
