import { QrCode as QrCodeIcon, TimerOff } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { Button, Disclosure, QrCode } from "@/ui";
import { SecretRow } from "./secret-row";
import { StepButton, StepHeader } from "./step-layout";
import type { PhonePairingController } from "./use-phone-pairing";

interface CodeStepProps {
  readonly controller: PhonePairingController;
}

/** The code that the other device scans, until it expires. */
export function CodeStep({ controller }: CodeStepProps) {
  const { pairingExpired, busy } = controller;
  return (
    <div className="grid gap-4">
      <StepHeader
        icon={pairingExpired ? <TimerOff /> : <QrCodeIcon />}
        tone={pairingExpired ? "warning" : "accent"}
        title={translate(pairingExpired ? "phone.code.expired" : "phone.code.title")}
      >
        {translate(pairingExpired ? "phone.code.expiredDetail" : "phone.code.detail")}
      </StepHeader>
      {!pairingExpired && <OpenCode controller={controller} />}
      <div className="flex flex-wrap gap-2">
        {pairingExpired && (
          <StepButton busy={busy} onClick={controller.refreshCode}>
            {translate("phone.code.createNew")}
          </StepButton>
        )}
        <Button size="large" onClick={controller.cancel}>
          {translate("common.cancel")}
        </Button>
      </div>
    </div>
  );
}

function OpenCode({ controller }: CodeStepProps) {
  const { state, pairingLink, secondsLeft, address, pairingPort } = controller;
  if (!state?.pairing) return null;
  const digits = <ManualCode code={state.pairing.code} />;
  return (
    <div className="flex flex-wrap items-start gap-5">
      {pairingLink && <QrCode value={pairingLink} label={translate("phone.code.qrAria")} />}
      <div className="grid min-w-56 flex-1 gap-3">
        {pairingLink ? (
          <p className="text-ink-secondary tabular-nums">
            {translate("phone.code.expiresIn", { seconds: secondsLeft })}
          </p>
        ) : (
          <div className="rounded-lg border p-3">
            <p className="mb-2 text-ink-secondary">{translate("phone.code.manualIntro")}</p>
            {digits}
          </div>
        )}
        <Disclosure label={translate("phone.code.trouble")}>
          <div>
            <div className="mb-1 font-medium">{translate("phone.code.manual")}</div>
            {digits}
          </div>
          {address && <SecretRow label={translate("phone.code.address")} value={`${address}:${pairingPort}`} />}
        </Disclosure>
      </div>
    </div>
  );
}

function ManualCode({ code }: { readonly code: string }) {
  return <div className="select-all font-mono text-2xl tracking-[0.25em]">{code}</div>;
}
