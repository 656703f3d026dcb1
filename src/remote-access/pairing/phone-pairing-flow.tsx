import { Check } from "lucide-react";
import { type ReactNode, useEffect, useRef } from "react";
import { currentBrand } from "@/lib/brand/brand";
import { translate } from "@/lib/language/translate";
import { Button, ErrorLine, Spinner } from "@/ui";
import { CodeStep } from "./code-step";
import { CompactIntroStep, IntroStep } from "./intro-step";
import { SignInStep } from "./sign-in-step";
import { type PairingVariant, StepButton, StepHeader } from "./step-layout";
import type { PhonePairingController } from "./use-phone-pairing";

export interface PhonePairingFlowProps {
  readonly controller: PhonePairingController;
  readonly variant: PairingVariant;
  readonly onSkip?: () => void;
  readonly onComplete?: () => void;
  /** For a page that introduces the flow with a title of its own. */
  readonly compactHeader?: boolean;
}

/** Pairs another device with this computer, one step at a time. */
export function PhonePairingFlow(props: PhonePairingFlowProps) {
  const { phase, pairingExpired } = props.controller;
  return <FocusKeeper step={`${phase} ${pairingExpired}`}>{renderStep(props)}</FocusKeeper>;
}

function renderStep({ controller, variant, onSkip, onComplete, compactHeader }: PhonePairingFlowProps): ReactNode {
  switch (controller.phase) {
    case "intro":
      return compactHeader ? (
        <CompactIntroStep controller={controller} onSkip={onSkip} />
      ) : (
        <IntroStep controller={controller} variant={variant} onSkip={onSkip} />
      );
    case "sign-in":
      return <SignInStep controller={controller} variant={variant} />;
    case "verifying":
      return <WaitingStep controller={controller} />;
    case "qr":
      return <CodeStep controller={controller} />;
    case "success":
      return <SuccessStep controller={controller} variant={variant} onComplete={onComplete} />;
  }
}

/**
 * Moves focus to the new step if the focused button has unmounted with the previous one, so that Tab continues there.
 */
function FocusKeeper({ step, children }: { readonly step: string; readonly children: ReactNode }) {
  const container = useRef<HTMLDivElement>(null);
  const shownStep = useRef(step);
  useEffect(() => {
    if (shownStep.current === step) return;
    shownStep.current = step;
    if (document.activeElement === document.body) container.current?.focus({ preventScroll: true });
  }, [step]);
  return (
    <div ref={container} tabIndex={-1} className="outline-none">
      {children}
    </div>
  );
}

function WaitingStep({ controller }: Pick<PhonePairingFlowProps, "controller">) {
  const { error, accountError, cancel } = controller;
  const [title, detail] = waitingTexts(controller);
  return (
    <div className="grid gap-4">
      <div role="status">
        <StepHeader icon={<Spinner />} title={translate(title)}>
          {translate(detail)}
        </StepHeader>
      </div>
      <ErrorLine text={error ?? accountError ?? ""} />
      <Button size="large" className="justify-self-start" onClick={cancel}>
        {translate("common.cancel")}
      </Button>
    </div>
  );
}

function waitingTexts({ localFallback, tailscaleFallback }: PhonePairingController) {
  if (localFallback) return ["phone.verifying.local", "phone.verifying.localDetail"] as const;
  if (tailscaleFallback) return ["phone.verifying.tailscale", "phone.verifying.tailscaleDetail"] as const;
  return ["phone.verifying.secure", "phone.verifying.secureDetail"] as const;
}

function SuccessStep({ controller, variant, onComplete }: Omit<PhonePairingFlowProps, "onSkip" | "compactHeader">) {
  function completePairing() {
    controller.finish();
    onComplete?.();
  }
  return (
    <div className="grid gap-4">
      <div role="status">
        <StepHeader icon={<Check />} tone="success" title={translate("phone.success.title")}>
          {translate("phone.success.detail")}
        </StepHeader>
      </div>
      <StepButton className="justify-self-start" onClick={completePairing}>
        {variant === "onboarding"
          ? translate("phone.success.start", { app: currentBrand().name })
          : translate("phone.success.done")}
      </StepButton>
    </div>
  );
}
