import { emitFrame } from "@/orvane/backend/events/page-events";
import { jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPost } from "@/orvane/backend/router/router";
import { useAppStore } from "@/store";
import { fakeGroup } from "@/store/fake-records";
import { GroupCallMount } from "@/voice";
import {
  REPLIES,
  REPLY_MS,
  replyOf,
  VoiceControls as ServerControls,
  scriptVoice,
  useScriptedCall,
} from "../hands-free/scripted-call";
import type { ScriptedState } from "../server/scripted-state";

export { ServerControls };

const MEMBERS = 3;

/** A hands-free call with a group. The app has no control that starts one. */
export function Screen() {
  const group = useAppStore(({ groups }) => groups[0]);
  const members = useAppStore(({ bots }) => bots.slice(0, MEMBERS));
  useScriptedCall(group?.id);
  return <main className="relative flex-1">{group && <GroupCallMount group={group} members={members} />}</main>;
}

export function setUpServer(state: ScriptedState): void {
  scriptVoice();
  const members = state.bots.slice(0, MEMBERS);
  let group = fakeGroup("team", {
    name: "Launch team",
    memberIds: members.map(({ id }) => id),
    defaultResponder: { kind: "mentions" },
    messages: [],
  });
  registerGet("/api/bots", () => jsonResponse({ bots: state.bots, groups: [group] }));
  registerPost("/api/groups/:id/messages", () => {
    const replies = REPLIES.flatMap((text, index) => {
      const member = members[index];
      return member ? replyOf(member, text, null) : [];
    });
    group = { ...group, messages: [...(group.messages ?? []), ...replies] };
    setTimeout(() => emitFrame({ kind: "group", group }), REPLY_MS);
    return jsonResponse({ ok: true });
  });
}
