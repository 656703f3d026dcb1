import type { CallTurn } from "@shared/voice/call-transcript";
import { translate } from "@/lib/language/translate";
import type { LiveCallState } from "../call-engine";
import type { LiveCallView } from "../live-call";

/** The latest words of each side, as the call screen shows them. */
export interface LastWords {
  /** The bot's words since the user last spoke. */
  readonly bot: string;
  readonly user: string;
}

export function lastWords({ speaking, turns }: LiveCallState): LastWords {
  const latestTurn = (role: CallTurn["role"]) =>
    turns
      .filter((turn) => turn.role === role && !turn.tool && turn.text.trim())
      .reduce<CallTurn | undefined>((last, turn) => (last && last.sequence > turn.sequence ? last : turn), undefined);
  const [user, bot] = [latestTurn("user"), latestTurn("assistant")];
  const isAnswered = bot !== undefined && bot.sequence > (user?.sequence ?? -1);
  return { bot: speaking || (isAnswered ? bot.text : ""), user: user?.text ?? "" };
}

/** Returns the latest results of the call's tools, newest first. */
export function toolTurns({ turns }: LiveCallState, count: number): readonly CallTurn[] {
  return turns
    .filter(({ tool }) => tool)
    .toReversed()
    .slice(0, count);
}

export function callStatusText({ phase, call, isMuted }: LiveCallView): string {
  if (phase === "checking" || phase === "starting") return translate("faceToFace.connecting");
  if (phase === "ending") return translate("faceToFace.saving");
  if (phase === "failed" || call.isDropped) return translate("faceToFace.notConnected");
  if (call.agentTalking) return translate("faceToFace.speaking");
  if (call.personTalking) return translate("faceToFace.youreTalking");
  return translate(isMuted ? "faceToFace.muted" : "faceToFace.listening");
}
