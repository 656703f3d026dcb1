import { z } from "zod";
import { SdkApiError } from "../errors";
import { sandboxFetch } from "./sandbox-fetch";
import type { SessionRuntime } from "./session-runtimes";

/** A command that a bot left running on its computer. */
export interface BackgroundShell {
  readonly id: string;
  readonly command: string;
  readonly running: boolean;
  readonly exit: number | undefined;
  /** The id of the runtime session that started the command, if the runtime reports one. */
  readonly sessionId: string | undefined;
  readonly createdAt: number | undefined;
  readonly endedAt: number | undefined;
}

export interface ShellOutput {
  readonly text: string;
  /** Whether the beginning of the output was cut off. */
  readonly truncated: boolean;
}

const PAGE_BYTES = 65_536;

const RUNNING_STATUSES = ["running", "active", "started", "pending"];

/** The background shells of one conversation. Shells of other conversations cannot be listed, read or stopped. */
export function backgroundShells(findRuntime: () => Promise<SessionRuntime>) {
  const request = async (path: string, method = "GET"): Promise<unknown> => {
    const { runtimeUrl } = await findRuntime();
    const response = await sandboxFetch(runtimeUrl + path, { method });
    const { status } = response;
    if (!response.ok) throw new SdkApiError(`Background shell request failed: ${status}`, { status, response });
    return status === 204 ? undefined : response.json();
  };
  const pathOf = (id: string) => `/shell/${encodeURIComponent(id)}`;

  return {
    async list(root?: string): Promise<BackgroundShell[]> {
      const rootId = root ?? (await findRuntime()).opencodeSessionId;
      const shells = listOf(await request("/shell"))
        .map(readShell)
        .filter((shell) => shell !== undefined)
        .filter(({ sessionId }) => sessionId === undefined || sessionId === rootId)
        .sort((a, b) => Number(b.running) - Number(a.running) || (b.createdAt ?? 0) - (a.createdAt ?? 0));
      const hasStrays = shells.some(({ sessionId }) => sessionId === undefined);
      return hasStrays && (await hasSeveralSessions())
        ? shells.filter(({ sessionId }) => sessionId !== undefined)
        : shells;
    },

    async output(id: string, root?: string): Promise<ShellOutput> {
      await requireOwnShell(id, root);
      const readPage = (cursor: number) => request(`${pathOf(id)}/output?cursor=${cursor}&limit=${PAGE_BYTES}`);
      const first = await readPage(0);
      const { cursor, size } = positionSchema.parse(first);
      if (cursor === undefined || size === undefined || cursor >= size) return readOutput(first);
      const start = Math.max(0, size - PAGE_BYTES);
      const { text } = readOutput(await readPage(start));
      return { text: start > 0 ? text.slice(text.indexOf("\n") + 1) : text, truncated: true };
    },

    async stop(id: string, root?: string): Promise<void> {
      await requireOwnShell(id, root);
      await request(pathOf(id), "DELETE");
    },
  };

  async function requireOwnShell(id: string, root: string | undefined): Promise<void> {
    const rootId = root ?? (await findRuntime()).opencodeSessionId;
    const shell = readShell(await request(pathOf(id)));
    const isOwn = shell && (shell.sessionId === undefined ? !(await hasSeveralSessions()) : shell.sessionId === rootId);
    if (!isOwn) throw new SdkApiError("Background shell does not belong to this conversation", { status: 404 });
  }

  async function hasSeveralSessions(): Promise<boolean> {
    const sessions = await request("/session?roots=true&limit=2");
    return !Array.isArray(sessions) || sessions.length > 1;
  }
}

const number = z.number().optional().catch(undefined);
const text = z.string().optional().catch(undefined);
const positionSchema = z.object({ cursor: number, size: number }).catch({ cursor: undefined, size: undefined });

/** Validates a shell record. Runtimes use different field names for the same values. */
const shellSchema = z.object({
  id: text,
  shellID: text,
  shellId: text,
  command: text,
  title: text,
  description: text,
  status: text,
  exit: number,
  exitCode: number,
  code: number,
  sessionID: text,
  sessionId: text,
  metadata: z.object({ sessionID: text }).catch({ sessionID: undefined }),
  time: z.object({ created: number, started: number, exited: number, completed: number, ended: number }).catch({
    created: undefined,
    started: undefined,
    exited: undefined,
    completed: undefined,
    ended: undefined,
  }),
  createdAt: number,
  created: number,
  exitedAt: number,
});

function readShell(record: unknown): BackgroundShell | undefined {
  const shell = shellSchema.safeParse(record).data;
  const id = shell && (shell.id || shell.shellID || shell.shellId);
  if (!id) return undefined;
  const { time } = shell;
  const exit = shell.exit ?? shell.exitCode ?? shell.code;
  const endedAt = time.exited ?? time.completed ?? time.ended ?? shell.exitedAt;
  const running = shell.status
    ? RUNNING_STATUSES.includes(shell.status.toLowerCase())
    : exit === undefined && endedAt === undefined;
  return {
    id,
    command: shell.command || shell.title || shell.description || "",
    running,
    exit: running ? undefined : exit,
    sessionId: shell.sessionID || shell.sessionId || shell.metadata.sessionID || undefined,
    createdAt: time.created ?? time.started ?? shell.createdAt ?? shell.created,
    endedAt: running ? undefined : endedAt,
  };
}

function readOutput(body: unknown): ShellOutput {
  if (typeof body === "string") return { text: body, truncated: false };
  const output = z
    .object({ output: text, truncated: z.literal(true).optional().catch(undefined) })
    .safeParse(body).data;
  return { text: output?.output ?? "", truncated: output?.truncated ?? false };
}

function listOf(body: unknown): readonly unknown[] {
  if (Array.isArray(body)) return body;
  const lists = z.object({ data: z.array(z.unknown()).optional(), shells: z.array(z.unknown()).optional() });
  const { data, shells } = lists.safeParse(body).data ?? {};
  return data ?? shells ?? [];
}
