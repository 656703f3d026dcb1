// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { renderPage } from "@/ui/test-page";
import { DesignSessionContext } from "../../session-context";
import { frame, openTestDesign } from "../../test-design";
import { AgentChatContext } from "../chat/agent-chat";
import { getAgentChat } from "../chat/use-open-chat";
import { PromptComposer } from "./prompt-composer";

test("a double click removes one picture, not also the one that moves into its place", async () => {
  const { session, close } = await openTestDesign({ home: frame("root") });
  const chat = getAgentChat(session);
  const images = ["a", "b"].map((name) => ({ name, data: "", mimeType: "image/png", preview: "data:," }));
  chat.agent.set({ draft: { text: "", images } });
  const { unmount } = await renderPage(
    <DesignSessionContext value={session}>
      <AgentChatContext value={chat}>
        <PromptComposer isOpen />
      </AgentChatContext>
    </DesignSessionContext>,
  );
  for (const detail of [1, 2]) {
    const remove = document.querySelector('[aria-label^="Remove "]');
    await act(async () => remove?.dispatchEvent(new MouseEvent("click", { detail, bubbles: true })));
  }
  expect(chat.agent.get().draft.images.map(({ name }) => name)).toEqual(["b"]);
  await unmount();
  close();
});
