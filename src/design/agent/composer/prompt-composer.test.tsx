// @vitest-environment happy-dom
import { act } from "react";
import { expect, onTestFinished, test } from "vitest";
import { button, click, focused, renderPage } from "@/ui/test-page";
import { useEditorShortcuts } from "../../editor/use-editor-shortcuts";
import { DesignSessionContext } from "../../session-context";
import { frame, openTestDesign, text } from "../../test-design";
import { AgentPanel } from "../agent-panel";
import { AgentChatContext } from "../chat/agent-chat";
import type { AgentRow } from "../chat/rows";
import { getAgentChat } from "../chat/use-open-chat";

function PanelInEditor() {
  useEditorShortcuts();
  return <AgentPanel />;
}

async function renderComposer(home = frame("root")) {
  const { session, close } = await openTestDesign({ home });
  const chat = getAgentChat(session);
  const { unmount } = await renderPage(
    <DesignSessionContext value={session}>
      <AgentChatContext value={chat}>
        <PanelInEditor />
      </AgentChatContext>
    </DesignSessionContext>,
  );
  onTestFinished(async () => {
    await unmount();
    close();
  });
  return chat;
}

test("a double click removes one picture, not also the one that moves into its place", async () => {
  const chat = await renderComposer();
  const images = ["a", "b"].map((name) => ({ name, data: "", mimeType: "image/png", preview: "data:," }));
  await act(async () => chat.agent.set({ draft: { text: "", images } }));
  for (const detail of [1, 2]) {
    const remove = document.querySelector('[aria-label^="Remove "]');
    await act(async () => remove?.dispatchEvent(new MouseEvent("click", { detail, bubbles: true })));
  }
  expect(chat.agent.get().draft.images.map(({ name }) => name)).toEqual(["b"]);
});

test("a selection that was removed from the prompt does not take along the next layer of the same name", async () => {
  const chat = await renderComposer(frame("root", [text("title"), text("price")]));
  const select = (node: string) => act(async () => chat.editor.set({ selection: { board: "home", nodes: [node] } }));
  const chips = () => document.querySelectorAll(`[aria-label="Don't include the selection"]`).length;
  await select("title");
  button("Don't include the selection").focus();
  await click(button("Don't include the selection"));
  expect([chips(), focused()]).toEqual([0, "Prompt"]);
  await select("price");
  expect(chips()).toBe(1);
});

test("Escape leaves the prompt, but not the selected layer that it is about", async () => {
  const chat = await renderComposer(frame("root", [text("title")]));
  const selection = { board: "home", nodes: ["title"] };
  await act(async () => chat.editor.set({ selection }));
  const prompt = document.querySelector("textarea");
  await act(async () => prompt?.focus());
  await act(async () => prompt?.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true })));
  expect([document.activeElement, chat.editor.get().selection]).toEqual([document.body, selection]);
});

test("Auto cannot be switched during a turn, which would go on without asking", async () => {
  const chat = await renderComposer();
  const before = chat.document.get().snapshot;
  if (!before) throw new Error("The design is not loaded");
  const engines = [{ id: "one", label: "One", models: [{ id: "small", label: "Small" }], canAuto: true }];
  const run = { request: "1", id: "1", engine: "one", startedAt: 0, before, isEnding: false, stopping: null };
  const clickAuto = async () => {
    const [button] = [...document.querySelectorAll("button")].filter(({ textContent }) => textContent === "Auto");
    await act(async () => button?.click());
    return chat.agent.get().isAuto;
  };
  await act(async () => chat.agent.set({ engines }));
  expect(await clickAuto()).toBe(true);
  await act(async () => chat.agent.set({ run }));
  expect(await clickAuto()).toBe(true);
  await act(async () => chat.agent.set({ run: null }));
  expect(await clickAuto()).toBe(false);
});

test("after a click on Send, typing continues in the prompt and does not press Stop", async () => {
  const chat = await renderComposer();
  const engines = [{ id: "one", label: "One", models: [{ id: "small", label: "Small" }], canAuto: true }];
  await act(async () => chat.agent.set({ engines, draft: { text: "Add a footer", images: [] } }));
  button("Send").focus();
  await click(button("Send"));
  expect(focused()).toBe("Prompt");
});

test("after a click on New chat, typing goes to the prompt", async () => {
  const chat = await renderComposer();
  const row: AgentRow = { role: "error", id: "1", text: "No answer" };
  const engines = [{ id: "one", label: "One", models: [{ id: "small", label: "Small" }] }];
  await act(async () => chat.agent.set({ engines, rows: new Map([[row.id, row]]), isExpanded: true }));
  button("New chat").focus();
  await click(button("New chat"));
  expect(focused()).toBe("Prompt");
});

test.each([
  { clipboard: "a picture", text: "", isAttached: true },
  { clipboard: "cells of a spreadsheet, which come with their picture", text: "Tea\t5 €", isAttached: false },
])("pastes $clipboard", async ({ text, isAttached }) => {
  await renderComposer();
  const clipboardData = new DataTransfer();
  clipboardData.items.add(new File(["x"], "image.png", { type: "image/png" }));
  if (text) clipboardData.setData("text/plain", text);
  const paste = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
  await act(async () => document.querySelector("textarea")?.dispatchEvent(paste));
  expect(paste.defaultPrevented).toBe(isAttached);
});
