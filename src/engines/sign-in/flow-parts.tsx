import { CircleCheck } from "lucide-react";
import type { EngineAuthFlow } from "@/lib/engines/auth-flow";
import { currentLanguage, translate } from "@/lib/language/translate";
import { Button } from "@/ui";
import type { AuthFlowControl } from "./use-auth-flow";

export function FlowResult({ flow, connected }: { readonly flow: EngineAuthFlow; readonly connected: string }) {
  const isConnected = flow.phase === "succeeded";
  function resultText(): string {
    switch (flow.phase) {
      case "succeeded":
        return connected;
      case "cancelled":
        return translate("engineSetup.device.cancelled");
      case "expired":
        return translate("engineSetup.device.expired");
      default:
        return flow.message ?? translate("engineSetup.device.failed");
    }
  }
  return (
    <p role="status" className="wrap-anywhere flex items-start gap-1.5 text-sm">
      {isConnected && <CircleCheck className="text-success" />}
      {resultText()}
    </p>
  );
}

/** Shows when the code expires, if the server has reported that. */
export function ExpiryLine({ flow: { expiresAt } }: { readonly flow: EngineAuthFlow }) {
  const time = new Date(expiresAt ?? "");
  if (Number.isNaN(time.getTime())) return null;
  return (
    <p className="text-ink-secondary text-sm">
      {translate("engineSetup.device.expires", {
        time: time.toLocaleTimeString(currentLanguage(), { hour: "2-digit", minute: "2-digit" }),
      })}
    </p>
  );
}

export function CancelButton({ busy, cancel }: Pick<AuthFlowControl, "busy" | "cancel">) {
  const isCancelling = busy === "cancel";
  return (
    <Button size="large" busy={isCancelling} disabled={busy !== undefined && !isCancelling} onClick={cancel}>
      {translate(isCancelling ? "engineSetup.device.cancelling" : "engineSetup.device.cancel")}
    </Button>
  );
}
