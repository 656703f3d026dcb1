import type { OpenInCodeResult } from "@shared/design-agent/open-in-code";
import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import type { CodeMode } from "../../code/code-mode";
import type { DesignEngine } from "./engine/design-engine";

export interface OpenInCodeOptions {
  readonly code: CodeMode | undefined;
  readonly engine: DesignEngine | undefined;
  readonly resolveFolder: (folder: unknown) => Promise<string>;
  /** Writes the boards to the folder where the code application's canvas reads them. */
  readonly mirror: (folder: string) => Promise<void>;
  readonly log: (text: string) => void;
}

const text = z.string().nullable().catch(null);
const inputSchema = z.object({
  folder: z.unknown().optional(),
  engine: text,
  sessionId: text,
  model: text,
  thinking: text,
  title: text,
  context: z.string().catch(""),
});

/** Shows the design's chat in code mode. If there is none, opens the design's folder there as a project. */
export async function openDesignInCode(raw: unknown, options: OpenInCodeOptions): Promise<OpenInCodeResult> {
  const { code, engine, resolveFolder, mirror, log } = options;
  // Check this first, to avoid creating a chat that cannot be shown.
  if (!code?.host.isAvailable() || !code.mayShow) return { ok: false, reason: "not-available" };
  const input = inputSchema.parse(raw);
  const folder = await resolveFolder(input.folder);
  const chat = await engine
    ?.chatForCode(folder, input)
    .catch((error) =>
      log(`[design] could not open the board's chat in Orvane Code; opening the folder instead: ${reasonOf(error)}`),
    );
  await mirror(folder).catch((error) =>
    log(`[design canvas] could not mirror the design onto Code's Canvas: ${reasonOf(error)}`),
  );
  const isOpen = chat
    ? await code.host.openLinkWhenReady(
        `orvane-ide://h/${encodeURIComponent(chat.serverId)}/agent/${encodeURIComponent(chat.agentId)}`,
      )
    : await code.host.openFolder(folder);
  return isOpen ? { ok: true, ...chat?.created } : { ok: false, reason: "invalid-request" };
}
