// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { press, renderPage } from "@/ui/test-page";
import { DesignSessionContext } from "../../session-context";
import { frame, openTestDesign } from "../../test-design";
import { AgentChatContext, type AgentState } from "../chat/agent-chat";
import { getAgentChat, openAgentChat } from "../chat/use-open-chat";
import { PromptComposer } from "./prompt-composer";

async function renderComposer(draft: AgentState["draft"]) {
  const design = await openTestDesign({ home: frame("root") });
  const prompt = vi.fn(async () => ({ runId: "run" }));
  const agents = async () => [{ id: "one", label: "One", models: [{ id: "small", label: "Small" }] }];
  const session = { ...design.session, bridge: { ...design.session.bridge, agents, prompt } };
  const chat = getAgentChat(session);
  const closeChat = openAgentChat(chat);
  await vi.waitFor(() => expect(chat.agent.get().engines).not.toBeNull());
  chat.agent.set({ draft });
  const { unmount } = await renderPage(
    <DesignSessionContext value={session}>
      <AgentChatContext value={chat}>
        <PromptComposer isOpen />
      </AgentChatContext>
    </DesignSessionContext>,
  );
  async function close() {
    await unmount();
    closeChat();
    design.close();
  }
  return { chat, prompt, close };
}

test("the Enter that has chosen “Ask the agent about this” does not send the unfinished prompt while it is held", async () => {
  const { chat, prompt, close } = await renderComposer({ text: "Not finished", images: [] });
  await act(async () => chat.editor.set({ askFocus: 1 }));
  await press("Enter", { repeat: true });
  expect(chat.agent.get().draft.text).toBe("Not finished");
  await press("Enter");
  await vi.waitFor(() => expect(prompt).toHaveBeenCalledOnce());
  await close();
});

test("a double click removes one picture, not also the one that moves into its place", async () => {
  const images = ["a", "b"].map((name) => ({ name, data: "", mimeType: "image/png", preview: "data:," }));
  const { chat, close } = await renderComposer({ text: "", images });
  for (const detail of [1, 2]) {
    const remove = document.querySelector('[aria-label^="Remove "]');
    await act(async () => remove?.dispatchEvent(new MouseEvent("click", { detail, bubbles: true })));
  }
  expect(chat.agent.get().draft.images.map(({ name }) => name)).toEqual(["b"]);
  await close();
});
