import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";
import { currentActivityLabel } from "@/lib/tools/current-activity";
import { isAudioPath, isUploadedVideoPath } from "@/media";

export interface WorkFacts {
  readonly last: ChatMessage | undefined;
  /** The state of the thread's computer in the platform's words; one that is not told runs. */
  readonly computerStatus?: string;
}

/** Whether a busy bot is still at its turn. The text that ends a turn is there a moment before the bot rests. */
export function workCardShown(isBusy: boolean, last: ChatMessage | undefined, ownBotId?: string): boolean {
  if (!isBusy) return false;
  const isAnswer = last?.role === "bot" && last.kind === "text";
  if (!isAnswer) return true;
  return ownBotId === undefined ? !last.turnTerminal : last.from?.botId !== ownBotId;
}

/** What a busy bot is doing, in a few words. */
export function workLabel({ last, computerStatus = "running" }: WorkFacts): string {
  if (last?.role === "user" && computerStatus !== "running") return "Waking its computer…";
  const watching = last?.role === "user" && last.kind === "text" && mediaActivityLabel(last.text);
  if (watching) return watching;
  if (last?.role === "bot" && last.kind === "text" && !last.turnTerminal) return translate("chat.writing");
  return currentActivityLabel(last);
}

function mediaActivityLabel(text: string): string | undefined {
  const paths = extractAttachmentTags(text).files.map(({ path }) => path);
  if (paths.some(isUploadedVideoPath)) return translate("chat.watchingVideo");
  // A voice message comes with its words.
  const isListenedTo = paths.some((path) => isAudioPath(path) && !/voice-message-/i.test(path));
  return isListenedTo ? translate("chat.listeningAudio") : undefined;
}
