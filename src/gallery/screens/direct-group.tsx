import { GroupChatView } from "@/group-chats";
import type { ChatMessage } from "@/lib/records/message";
import { jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet } from "@/orvane/backend/router/router";
import { useAppStore } from "@/store";
import { fakeGroup } from "@/store/fake-records";
import type { ScriptedState } from "../server/scripted-state";

const TEXTS = [
  "Do you still have the price list from March?",
  "Yes. I put it into your workspace as `prices.csv`.",
  "Thanks. I will compare it with the new one.",
];

/** A conversation between two bots. The app supports such groups, but its backend creates none. */
export function Screen() {
  const group = useAppStore(({ groups }) => groups[0]);
  return group ? <GroupChatView group={group} /> : null;
}

export function setUpServer(state: ScriptedState): void {
  const members = state.bots.slice(0, 2);
  const messages = TEXTS.map((text, index): ChatMessage => {
    const { id = "", name = "", color = "" } = members[index % 2] ?? {};
    return { id: `${index}`, role: "bot", kind: "text", text, at: Date.now(), from: { botId: id, name, color } };
  });
  const group = fakeGroup("direct", {
    dm: true,
    name: members.map(({ name }) => name).join(" and "),
    memberIds: members.map(({ id }) => id),
    messages,
    hasMore: false,
  });
  registerGet("/api/bots", () => jsonResponse({ bots: state.bots, groups: [group] }));
}
