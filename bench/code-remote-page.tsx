import type { IdeAgentDetail, IdeChatEntry } from "@shared/code-remote/records";
import { createRoot } from "react-dom/client";
import { IdeAgentScreen } from "@/code-remote/chat/agent-screen";
import "@/ui/page.css";

declare global {
  /**
   * Opens a running chat in the phone's remote control. Returns how many elements of its transcript are rendered again
   * after a poll without changes, and after one with a new reply.
   */
  var countTranscriptRenders: () => Promise<{ readonly unchanged: number; readonly withNewReply: number }>;
}

const TURNS = 100;

const items = Array.from({ length: TURNS }, (_, index): IdeChatEntry[] => [
  { k: "user", text: `Task ${index}` },
  { k: "tool", name: "read", summary: `src/${index}.ts`, status: "done" },
  { k: "assistant", text: `Task **${index}** is done, see \`/work/${index}.md\`.` },
]).flat();

const agent = { id: "a", file: "agents/a.json", status: "running", pending: [], modes: [] };
let detail: IdeAgentDetail = { rev: 1, agent, items };
/** Increases with every poll, to show that the screen has been rendered. */
let heartbeatAgeMs = 0;

globalThis.fetch = async () => Response.json({ ok: true, detail, heartbeatAgeMs });

globalThis.countTranscriptRenders = async () => {
  createRoot(document.body.appendChild(document.createElement("div"))).render(
    <IdeAgentScreen agent={agent} onBack={() => {}} onClose={() => {}} />,
  );
  await waitForText("● Live");
  await waitForText(`Task ${TURNS - 1} is done`);
  const unchanged = await rendersUntil("Orvane Code isn't answering", () => {
    heartbeatAgeMs = 1e6;
  });
  const withNewReply = await rendersUntil("One more reply", () => {
    detail = { ...detail, rev: 2, items: [...items, { k: "assistant", text: "One more reply" }] };
  });
  return { unchanged, withNewReply };
};

async function rendersUntil(text: string, change: () => void): Promise<number> {
  // React replaces the props object on an element whenever it renders that element again.
  const propsOf = (element: Element) => Object.entries(element).find(([key]) => key.startsWith("__reactProps"))?.[1];
  const elements = [...document.querySelectorAll("article, article *, section, section *")];
  const before = elements.map(propsOf);
  if (elements.length < TURNS || !before[0]) throw new Error("The transcript is missing");
  change();
  await waitForText(text);
  return elements.filter((element, index) => propsOf(element) !== before[index]).length;
}

async function waitForText(text: string): Promise<void> {
  while (!document.body.textContent?.includes(text)) await new Promise(requestAnimationFrame);
}
