import { ignored } from "@shared/errors/ignored";
import { baseName } from "@/lib/attachments/attachment-tags";
import { quoteMessage } from "@/lib/conversation/quote-message";
import { selectedBoard } from "../../model/session";
import { type AgentChat, currentChoice } from "./agent-chat";
import { type AgentRows, appendRow, replaceRow } from "./rows";
import { storeBoardChats } from "./stored-chats";
import { continueChat } from "./turns";

const CONTEXT_ROWS = 12;
const CONTEXT_ROW_LENGTH = 1_500;
/**
 * The maximum length of all quoted messages together. The shell cuts off the prompt after 12,000 characters, and its
 * last sentence tells the agent what to do.
 */
const CONVERSATION_LENGTH = 11_000;

export async function openChatInCode(chat: AgentChat): Promise<void> {
  const { agent, bridge, folder } = chat;
  const { session, isAuto, rows, reply } = agent.get();
  const choice = currentChoice(chat);
  const board = selectedBoard(chat);
  const opened = await bridge
    .openInCode?.({
      folder,
      engine: session?.engine ?? choice?.engine.id ?? null,
      sessionId: session?.id ?? null,
      model: choice?.model.id ?? null,
      thinking: choice?.thinking?.id ?? null,
      title: board?.name ?? null,
      context: codeHandoffContext(folder, board?.name, reply ? replaceRow(rows, reply) : rows),
      auto: isAuto && choice?.engine.canAuto === true,
    })
    .catch(ignored("the conversation shows that it failed", { ok: false } as const));
  if (!opened) return;
  if (!opened.ok) {
    const text = "Orvane Code couldn't open here.";
    agent.set({ rows: appendRow(agent.get().rows, { role: "error", text }), isExpanded: true });
    return;
  }
  if (!opened.engine || !opened.sessionId) return;
  const continued = { engine: opened.engine, id: opened.sessionId };
  continueChat(chat, continued);
  if (board) storeBoardChats(folder, [board.id], { ...continued, ...agent.get().session, auto: agent.get().isAuto });
}

/** Returns the first message for code mode, in case a new chat has to be started there. */
function codeHandoffContext(folder: string, boardName: string | undefined, rows: AgentRows): string {
  const board = boardName === undefined ? "" : `, on the artboard ${JSON.stringify(boardName)}`;
  const name = baseName(folder);
  const opening = `I'm working on the design ${name ? JSON.stringify(name) : "this design"} in Orvane Design${board}. Its files are in this folder's design/ directory and it is on the Canvas.`;
  const conversation = [...rows.values()]
    .flatMap((row) => {
      const text = row.role === "user" || row.role === "agent" ? row.text.trim() : "";
      return text ? [quoteMessage(row.role === "user" ? "Me" : "Design agent", text.slice(0, CONTEXT_ROW_LENGTH))] : [];
    })
    .slice(-CONTEXT_ROWS);
  while (conversation.join("\n\n").length > CONVERSATION_LENGTH) conversation.shift();
  const parts =
    conversation.length > 0
      ? [
          opening,
          "Here is our conversation in Design so far:",
          ...conversation,
          "Read the design's files and pick up from here. Reply in one or two sentences saying you're caught up; don't change anything yet.",
        ]
      : [opening, "I want to build this design. Look at it on the Canvas and in design/, then begin building it."];
  return parts.join("\n\n");
}
