// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { button, renderPage } from "@/ui/test-page";
import { withTree } from "../../model/document/snapshot";
import { setNodeStyle } from "../../model/layer-tree";
import { DesignSessionContext } from "../../session-context";
import { frame, openTestDesign, text } from "../../test-design";
import { AgentChatContext } from "../chat/agent-chat";
import { getAgentChat } from "../chat/use-open-chat";
import { ReviewBar } from "./review-bar";

test("a double click on “Undo this” undoes one change, not also the one that is shown next", async () => {
  const tree = frame("root", [text("title"), text("price")]);
  const { session, close } = await openTestDesign({ home: tree });
  const chat = getAgentChat(session);
  const before = session.document.get().snapshot ?? expect.fail("not loaded");
  const changed = setNodeStyle(setNodeStyle(tree, "title", { color: "red" }), "price", { color: "red" });
  session.document.commit((snapshot) => withTree(snapshot, "home", changed));
  chat.agent.set({ reviewed: { before, after: session.document.get().snapshot ?? before } });
  const { unmount } = await renderPage(
    <DesignSessionContext value={session}>
      <AgentChatContext value={chat}>
        <ReviewBar />
      </AgentChatContext>
    </DesignSessionContext>,
  );
  expect(document.body.textContent).toContain("1 of 2");
  const clickUndo = (detail: number) =>
    act(async () => button("Undo this").dispatchEvent(new MouseEvent("click", { detail, bubbles: true })));
  await clickUndo(1);
  await clickUndo(2);
  expect(document.body.textContent).toContain("1 of 1");
  await unmount();
  close();
});
