import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { BotAvatar } from "@/mascot";
import { Button, ErrorLine } from "@/ui";
import { SonvikKeyConnect } from "../../sonvik-key-connect";
import type { LiveCall, LiveCallView } from "../live-call";

interface CallSetupProps {
  readonly bot: Bot;
  readonly call: LiveCall;
  readonly view: LiveCallView;
  readonly isPhone?: boolean;
}

/** Shown while a call cannot start: asks for the missing key, or offers to retry if the platform does not respond. */
export function CallSetup({ bot, call, view: { phase, error, connectUrl }, isPhone }: CallSetupProps) {
  const isRetry = phase === "retry";
  return (
    <div className="flex flex-col items-center gap-4 text-center">
      <BotAvatar bot={bot} size={isPhone ? 84 : 56} state={isRetry ? "confused" : "excited"} prop="none" />
      <div className="max-w-100">
        <h2 className="font-semibold text-xl">
          {isRetry ? translate("faceToFace.retryTitle") : translate("faceToFace.connectTitle", { name: bot.name })}
        </h2>
        <p className="mt-1 text-pretty text-ink-secondary">
          {translate(isRetry ? "faceToFace.retryBody" : "faceToFace.connectBody")}
        </p>
      </div>
      <ErrorLine text={error ?? ""} />
      {isRetry ? (
        <Button variant="accent" size="large" onClick={call.startIfChannelReady}>
          {translate("faceToFace.retry")}
        </Button>
      ) : (
        <div className="w-full text-start">
          <SonvikKeyConnect botId={bot.id} webUrl={connectUrl} onConnected={call.start} />
        </div>
      )}
      {isPhone && !isRetry && <p className="text-ink-secondary text-sm">{translate("faceToFace.onlyOnce")}</p>}
    </div>
  );
}
