import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { readToken } from "../configuration";
import { SdkApiError } from "../errors";
import { readSandboxResponse, textField } from "./responses";
import { sandboxFetch } from "./sandbox-fetch";

const terminalSchema = z.looseObject({
  id: z.string(),
  command: z.string().catch(""),
  cwd: z.string().catch(""),
});

export type SandboxTerminal = z.infer<typeof terminalSchema>;

export interface NewTerminal {
  readonly title?: string;
  readonly cwd?: string;
  readonly env?: Readonly<Record<string, string>>;
}

export interface TerminalChange {
  readonly size?: { readonly cols: number; readonly rows: number };
  readonly title?: string;
}

const PLATFORM_TERMINALS = "/zendrel/pty";

/** The terminal path of runtimes that lack the platform's terminal routes. */
const PLAIN_TERMINALS = "/pty";

export async function createSandboxTerminal(runtimeUrl: string, options: NewTerminal = {}): Promise<SandboxTerminal> {
  const base = baseOf(runtimeUrl);
  const create = (path: string) => sandboxFetch(base + path, jsonRequest("POST", options));
  const first = await create(PLATFORM_TERMINALS);
  const isMissing = first.status === 404 || (first.ok && isHtml(first));
  const response = isMissing ? await create(PLAIN_TERMINALS) : first;
  return terminalSchema.parse(await readSandboxResponse(response, "Failed to create terminal"));
}

export async function updateSandboxTerminal(runtimeUrl: string, id: string, change: TerminalChange): Promise<unknown> {
  const request = jsonRequest(isPlatformTerminal(id) ? "PATCH" : "PUT", change);
  const response = await sandboxFetch(baseOf(runtimeUrl) + pathOf(id), request);
  if (response.status === 404) throw new SdkApiError("This terminal has ended", { status: 404, response });
  return readSandboxResponse(response, "Failed to update terminal");
}

export async function removeSandboxTerminal(runtimeUrl: string, id: string): Promise<void> {
  const response = await sandboxFetch(baseOf(runtimeUrl) + pathOf(id), { method: "DELETE" });
  if (response.ok) return;
  const text = await response.text().catch(ignored("the status then describes the error", ""));
  const reason = textField(text, "error") ?? textField(text, "message");
  throw new Error(reason ?? (response.statusText || "Failed to remove terminal"));
}

/** The WebSocket URL of a terminal. It contains the user's token. */
export async function sandboxSocketUrl(id: string, runtimeUrl: string): Promise<string> {
  const isSecurePage = globalThis.location?.protocol === "https:";
  const base = baseOf(runtimeUrl).replace(/^http(s?):/, (_, secure) => (secure || isSecurePage ? "wss:" : "ws:"));
  const address = `${base}${pathOf(id)}/connect`;
  const token = await readToken();
  if (!token) return address;
  return `${address}${address.includes("?") ? "&" : "?"}token=${encodeURIComponent(token)}`;
}

function baseOf(runtimeUrl: string): string {
  if (!runtimeUrl) throw new Error("[zendrel-pty] Server URL not ready - sandbox is still loading");
  return runtimeUrl.replace(/\/+$/, "");
}

function pathOf(id: string): string {
  return `${isPlatformTerminal(id) ? PLATFORM_TERMINALS : PLAIN_TERMINALS}/${encodeURIComponent(id)}`;
}

function isPlatformTerminal(id: string): boolean {
  return id.startsWith("zpty_");
}

function isHtml(response: Response): boolean {
  return response.headers.get("content-type")?.includes("text/html") ?? false;
}

function jsonRequest(method: string, body: object): RequestInit {
  return { method, headers: { "content-type": "application/json" }, body: JSON.stringify(body) };
}
