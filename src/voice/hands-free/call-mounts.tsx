import { Suspense } from "react";
import { useActiveVoiceCall } from "@/lib/calls/active-voice-call";
import { lazy } from "@/lib/language/use-language";
import type { Bot } from "@/lib/records/bot";
import type { GroupVoiceCallProps } from "./group-voice-call-overlay";

const VoiceCallOverlay = lazy(() =>
  import("./voice-call-overlay").then((module) => ({ default: module.VoiceCallOverlay })),
);
const GroupVoiceCallOverlay = lazy(() =>
  import("./group-voice-call-overlay").then((module) => ({ default: module.GroupVoiceCallOverlay })),
);

/** Covers a bot's chat while a hands-free call with the bot is on. */
export function VoiceCallMount({ bot }: { readonly bot: Bot }) {
  if (useActiveVoiceCall() !== bot.id) return null;
  return (
    <Suspense>
      <VoiceCallOverlay bot={bot} />
    </Suspense>
  );
}

/** Covers a group's chat while a hands-free call with the group is on. */
export function GroupCallMount(props: GroupVoiceCallProps) {
  if (useActiveVoiceCall() !== props.group.id) return null;
  return (
    <Suspense>
      <GroupVoiceCallOverlay {...props} />
    </Suspense>
  );
}
