import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";
import { currentActivityLabel, waitsForConnection } from "@/lib/tools/current-activity";
import { isAudioPath, isUploadedVideoPath } from "@/media";

export interface WorkFacts {
  readonly last: ChatMessage | undefined;
  /** The platform's status for the thread's computer. It is assumed to be running if unknown. */
  readonly computerStatus?: string;
}

/** Whether to show the work card. The final reply arrives just before `busy` clears, and already hides the card. */
export function workCardShown(isBusy: boolean, last: ChatMessage | undefined, ownBotId?: string): boolean {
  if (!isBusy) return false;
  const isAnswer = last?.role === "bot" && last.kind === "text";
  if (!isAnswer) return true;
  return ownBotId === undefined ? !last.turnTerminal : last.from?.botId !== ownBotId;
}

/** A short label for what a busy bot is doing. */
export function workLabel({ last, computerStatus = "running" }: WorkFacts): string {
  if (waitsForConnection(last)) return currentActivityLabel(last);
  if (last?.role === "user" && computerStatus !== "running") return translate("chat.wakingComputer");
  const watching = last?.role === "user" && last.kind === "text" && mediaActivityLabel(last.text);
  if (watching) return watching;
  if (last?.role === "bot" && last.kind === "text" && !last.turnTerminal) return translate("chat.writing");
  return currentActivityLabel(last);
}

export function isRunningTool(message: ChatMessage | undefined): boolean {
  return message?.kind === "activity" && message.tool.ok === undefined;
}

function mediaActivityLabel(text: string): string | undefined {
  const paths = extractAttachmentTags(text).files.map(({ path }) => path);
  if (paths.some(isUploadedVideoPath)) return translate("chat.watchingVideo");
  // A voice message includes its transcript, so the bot does not need to listen to it.
  const isListenedTo = paths.some((path) => isAudioPath(path) && !/voice-message-/i.test(path));
  return isListenedTo ? translate("chat.listeningAudio") : undefined;
}
