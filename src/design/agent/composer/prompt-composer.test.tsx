// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { renderPage } from "@/ui/test-page";
import { DesignSessionContext } from "../../session-context";
import { frame, openTestDesign } from "../../test-design";
import { AgentChatContext } from "../chat/agent-chat";
import { getAgentChat, openAgentChat } from "../chat/use-open-chat";
import { PromptComposer } from "./prompt-composer";

test("the Enter that has chosen “Ask the agent about this” does not send the unfinished prompt while it is held", async () => {
  const design = await openTestDesign({ home: frame("root") });
  const prompt = vi.fn(async () => ({ runId: "run" }));
  const agents = async () => [{ id: "one", label: "One", models: [{ id: "small", label: "Small" }] }];
  const session = { ...design.session, bridge: { ...design.session.bridge, agents, prompt } };
  const chat = getAgentChat(session);
  const close = openAgentChat(chat);
  await vi.waitFor(() => expect(chat.agent.get().engines).not.toBeNull());
  chat.agent.set({ draft: { text: "Not finished", images: [] } });
  const { unmount } = await renderPage(
    <DesignSessionContext value={session}>
      <AgentChatContext value={chat}>
        <PromptComposer isOpen />
      </AgentChatContext>
    </DesignSessionContext>,
  );
  await act(async () => session.editor.set({ askFocus: 1 }));
  const pressEnter = (repeat: boolean) => {
    const enter = new KeyboardEvent("keydown", { key: "Enter", repeat, bubbles: true, cancelable: true });
    return act(async () => document.activeElement?.dispatchEvent(enter));
  };
  await pressEnter(true);
  expect(chat.agent.get().draft.text).toBe("Not finished");
  await pressEnter(false);
  await vi.waitFor(() => expect(prompt).toHaveBeenCalledOnce());
  await unmount();
  close();
  design.close();
});
