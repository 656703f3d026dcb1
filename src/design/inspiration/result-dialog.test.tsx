// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { renderPage } from "@/ui/test-page";
import { AgentChatContext } from "../agent/chat/agent-chat";
import { getAgentChat } from "../agent/chat/use-open-chat";
import { DesignSessionContext } from "../session-context";
import { frame, openTestDesign } from "../test-design";
import { ResultDialog } from "./result-dialog";

test("the models are said to load only until it is known that there is no engine", async () => {
  const { session, close } = await openTestDesign({ home: frame("root") });
  const chat = getAgentChat(session);
  const item = { id: "1", kind: "screen", name: "Sign in", platform: null, url: null, image: null } as const;
  const { unmount } = await renderPage(
    <DesignSessionContext value={session}>
      <AgentChatContext value={chat}>
        <ResultDialog item={item} platform="web" onClose={() => {}} />
      </AgentChatContext>
    </DesignSessionContext>,
  );
  const status = () => document.querySelector('[aria-label="Build with"] [role=status]')?.textContent;
  expect(status()).toBe("Loading models…");
  await act(async () => chat.agent.set({ engines: [] }));
  expect(status()).toBe("No engine is available in Orvane Code yet.");
  await unmount();
  close();
});
