import type { DesignBridge } from "@shared/bridge/design";
import { normalizeArtboard } from "@shared/design/artboard";
import { normalizeManifest } from "@shared/design/manifest";
import type { DesignAgentEvent } from "@shared/design-agent/turns";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { AgentPanel } from "@/design/agent/agent-panel";
import { AgentChatContext } from "@/design/agent/chat/agent-chat";
import { rowsOfHistory } from "@/design/agent/chat/rows";
import { sendPrompt } from "@/design/agent/chat/turns";
import { getAgentChat, openAgentChat } from "@/design/agent/chat/use-open-chat";
import { DesignCanvas } from "@/design/canvas/design-canvas";
import { createDesignSession } from "@/design/model/session";
import { DesignSessionContext } from "@/design/session-context";
import "@/ui/page.css";

/**
 * Streams the same text into one chat for each row count, alternately. Returns the script and layout times of the text
 * pieces by chat, and whether a layer on a canvas was rendered again.
 */
export type StreamReplies = (
  rowCounts: readonly number[],
  batches: readonly (readonly string[])[],
) => Promise<{ readonly times: readonly (readonly number[])[]; readonly hasCanvasRendered: boolean }>;

declare global {
  var streamReplies: StreamReplies;
}

const REPLY = "I set the **colour** of the title, and looked at `home`:\n\n- the text is legible\n- nothing overlaps";

async function openChat(rowCount: number) {
  let emit: (event: DesignAgentEvent) => void = () => {};
  const board = { id: "home", name: "Home", x: 0, y: 0, width: 800, height: 600 };
  const tree = normalizeArtboard({ children: [{ id: "title", text: "Welcome" }] });
  const manifest = normalizeManifest({ pages: [{ id: "page", artboards: [board] }] });
  const bridge = {
    open: async () => ({
      folder: "/bench",
      name: "bench",
      manifest,
      artboards: { home: tree },
      errors: {},
      tokens: "",
    }),
    watch: async () => true,
    unwatch: async () => true,
    onChanged: () => () => {},
    agents: async () => [{ id: "engine", label: "Engine", models: [{ id: "model", label: "Model" }] }],
    prompt: async () => ({ runId: "run" }),
    onAgent(listener: typeof emit) {
      emit = listener;
      return () => {};
    },
  };
  const session = createDesignSession(bridge as unknown as DesignBridge, `/bench-${rowCount}`);
  session.document.open();
  await session.document.reload();
  const chat = getAgentChat(session);
  openAgentChat(chat);
  const turns = Array.from({ length: rowCount }, (_, index) =>
    index % 2 === 0
      ? ({ role: "user", text: "set the colour of the title" } as const)
      : ({ role: "agent", text: REPLY, steps: [{ label: "Edited home.json" }] } as const),
  );
  chat.agent.set({ rows: rowsOfHistory(turns) });

  const container = document.body.appendChild(document.createElement("div"));
  container.style.cssText = "position: relative; height: 400px; contain: strict";
  const root = createRoot(container);
  flushSync(() =>
    root.render(
      <DesignSessionContext value={session}>
        <AgentChatContext value={chat}>
          <DesignCanvas />
          <AgentPanel />
        </AgentChatContext>
      </DesignSessionContext>,
    ),
  );
  while (!chat.agent.get().engines) await new Promise(requestAnimationFrame);
  await sendPrompt(chat, { text: "write" });
  const emitText = (text: string) => emit({ type: "text", text, delta: true, runId: "run" });
  return { container, stream: emitText };
}

globalThis.streamReplies = async (rowCounts, batches) => {
  const chats = await Promise.all(rowCounts.map(openChat));
  for (const { stream } of chats) stream("So: ");
  for (let frames = 0; frames < 30; frames++) await new Promise(requestAnimationFrame);
  const layers = chats.flatMap(({ container }) => [...container.querySelectorAll("[data-node]")]);
  // React replaces the props object on an element whenever it renders that element again.
  const propsOf = (element: Element) => Object.entries(element).find(([key]) => key.startsWith("__reactProps"))?.[1];
  const before = layers.map(propsOf);

  const times = chats.map((): number[] => []);
  for (const [round, pieces] of batches.entries()) {
    // Alternate the order of the chats. The first measurement after a frame is slower, which would otherwise always
    // count against the same chat.
    const order = [...chats.entries()];
    for (const [index, { container, stream }] of round % 2 === 0 ? order : order.reverse()) {
      const startedAt = performance.now();
      for (const piece of pieces) {
        flushSync(() => stream(piece));
        container.getBoundingClientRect(); // Forces a layout.
      }
      times[index]?.push(performance.now() - startedAt);
    }
    await new Promise(requestAnimationFrame);
  }
  const hasCanvasRendered = layers.length === 0 || layers.some((layer, index) => propsOf(layer) !== before[index]);
  return { times, hasCanvasRendered };
};
