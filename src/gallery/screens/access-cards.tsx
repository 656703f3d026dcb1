import { useState } from "react";
import { BotChatView } from "@/chat";
import { GroupChatView } from "@/group-chats";
import type { Group } from "@/lib/records/group";
import type { ChatMessage, ConnectorMessage, MessageSender, SecretMessage } from "@/lib/records/message";
import { emitFrame } from "@/orvane/backend/events/page-events";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPost, registerRoute } from "@/orvane/backend/router/router";
import { useAppStore } from "@/store";
import { fakeGroup, fakeText } from "@/store/fake-records";
import { Button, SegmentedControl } from "@/ui";
import type { ScriptedState } from "../server/scripted-state";

const PLACES = [
  { value: "bot", label: "Bot" },
  { value: "group", label: "Group" },
] as const;

/** Access requests in a bot's thread and in a group. The app supports such messages, but its backend creates none. */
export function Screen() {
  const [place, setPlace] = useState<"bot" | "group">("bot");
  const bot = useAppStore(({ bots }) => bots[0]);
  const group = useAppStore(({ groups }) => groups[0]);
  return (
    <div className="flex min-w-0 flex-1 flex-col">
      <div className="flex-none border-b p-2">
        <SegmentedControl label="Transcript" options={PLACES} value={place} onChange={setPlace} />
      </div>
      <div className="flex min-h-0 flex-1">
        {place === "bot" ? bot && <BotChatView bot={bot} /> : group && <GroupChatView group={group} />}
      </div>
    </div>
  );
}

type Card = ConnectorMessage | SecretMessage;

interface HeldCard {
  readonly threadId: string;
  readonly message: Card;
}

const cards = new Map<string, HeldCard>();
let isSignedIn = false;

export function setUpServer(state: ScriptedState): void {
  const [first, ...others] = state.bots;
  if (!first) return;
  const messages = cardThread("bot", first.threadId);
  state.bots = [{ ...first, messages, activeLeafId: messages.at(-1)?.id ?? null }, ...others];
  const group = groupWithCards(state);
  registerGet("/api/bots", () => jsonResponse({ bots: state.bots, groups: [group] }));

  registerRoute("PUT", "/api/config", async ({ body }) => {
    const sections = Object.keys(await body()).map((section) => [section, { configured: true }]);
    state.config = { ...state.config, ...Object.fromEntries(sections) };
    return jsonResponse(state.config);
  });
  registerPost("/api/bots/:id/connector-cards/:messageId/authorize", ({ params }) => {
    isSignedIn = false;
    changeCard(params.messageId, { status: "authorizing", error: undefined });
    return jsonResponse({ url: `${location.origin}/gallery` });
  });
  registerGet("/api/bots/:id/connector-cards/:messageId/status", ({ params }) => {
    if (isSignedIn) changeCard(params.messageId, { status: "connected" });
    return jsonResponse({ connected: isSignedIn });
  });
  registerPost("/api/bots/:id/secret-cards/:messageId/provided", ({ params }) => {
    changeCard(params.messageId, { provided: true });
    setTimeout(() => changeCard(params.messageId, { resumed: true }), 1500);
    return jsonResponse({ ok: true });
  });
  for (const kind of ["connector", "secret"]) {
    registerPost(`/api/bots/:id/${kind}-cards/:messageId/resume`, ({ params }) => {
      changeCard(params.messageId, { resumed: true });
      return jsonResponse({ ok: true });
    });
    registerPost(`/api/bots/:id/${kind}-cards/:messageId/dismiss`, ({ params }) => {
      changeCard(params.messageId, { dismissed: true });
      return jsonResponse({ ok: true });
    });
  }
}

export function ServerControls() {
  return <Button onClick={() => (isSignedIn = true)}>Complete the sign-in</Button>;
}

function changeCard(id: string, changes: object): void {
  const card = cards.get(id);
  if (!card) throw new HttpError("No such card", 404);
  const { threadId, message: old } = card;
  const message: Card =
    old.kind === "connector"
      ? { ...old, connector: { ...old.connector, ...changes } }
      : { ...old, secret: { ...old.secret, ...changes } };
  cards.set(id, { threadId, message });
  emitFrame({ kind: "message.patch", threadId, message });
}

function cardThread(place: string, threadId: string, from?: MessageSender): readonly ChatMessage[] {
  const at = Date.now();
  const row = (name: string, parent: string | null) => {
    return { id: `${place}-${name}`, role: "bot", at, parentId: parent && `${place}-${parent}`, from } as const;
  };
  const connector: ConnectorMessage = {
    ...row("connector", "answer"),
    kind: "connector",
    connector: { label: "Sample calendar", description: "To find a free hour for the review." },
  };
  const secret: SecretMessage = {
    ...row("secret", "connector"),
    kind: "secret",
    secret: {
      label: "Sample image key",
      description: "To draw the cover of the report.",
      placeholder: "Paste the key",
      helpUrl: `${location.origin}/gallery`,
      target: "openaiImageApiKey",
    },
  };
  for (const message of [connector, secret]) cards.set(message.id, { threadId, message });
  return [
    fakeText(`${place}-question`, { role: "user", text: "Plan the review and draw a cover for the report.", at }),
    fakeText(`${place}-answer`, { ...row("answer", "question"), text: "I need access to two things for that." }),
    connector,
    secret,
  ];
}

function groupWithCards({ bots }: ScriptedState): Group {
  const members = bots.slice(0, 2);
  const [{ id: botId = "", name = "", color = "" } = {}] = members;
  const threadId = "reports-thread";
  return fakeGroup("reports", {
    threadId,
    name: "Reports",
    memberIds: members.map(({ id }) => id),
    messages: cardThread("group", threadId, { botId, name, color }),
    hasMore: false,
  });
}
