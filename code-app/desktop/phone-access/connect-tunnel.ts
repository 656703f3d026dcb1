import type { CodeRuntime } from "@shared/code/desktop-modules";
import { z } from "zod";
import { type PlatformRequest, requestPlatform } from "../platform-request";

/** The sign-in for Orvane Code's own tunnel, which is separate from the one that bots use to work on this computer. */
export interface TunnelSignIn {
  readonly tunnelId: string;
  readonly token: string;
}

const newConnection = z.object({ tunnelId: z.string().min(1), setupToken: z.string().min(1) });

/**
 * Registers a tunnel, unless the platform still accepts the `known` one. A new tunnel gives no access to files until
 * `allowFolder` is called.
 */
export async function registerTunnel(
  runtime: CodeRuntime,
  { name, known }: { name: string; known: TunnelSignIn | undefined },
): Promise<TunnelSignIn> {
  if (known && (await request(runtime, { method: "GET", path: `/tunnel/connections/${known.tunnelId}` }))) return known;
  const body = { name, capabilities: ["filesystem"] };
  const response = await expectSuccess(runtime, { method: "POST", path: "/tunnel/connections", body });
  const { tunnelId, setupToken } = newConnection.parse(response);
  return { tunnelId, token: setupToken };
}

export async function allowFolder(runtime: CodeRuntime, tunnelId: string, folder: string): Promise<void> {
  const body = { capability: "filesystem", scope: { paths: [folder] } };
  await expectSuccess(runtime, { method: "POST", path: `/tunnel/permissions/${tunnelId}`, body });
}

async function expectSuccess(runtime: CodeRuntime, wanted: Omit<PlatformRequest, "token">): Promise<unknown> {
  const response = await request(runtime, wanted);
  if (response === undefined) throw new Error("Orvane no longer knows this computer. Try again.");
  return response;
}

/** Sends a request to the platform. Resolves to undefined for status 404. */
async function request(runtime: CodeRuntime, wanted: Omit<PlatformRequest, "token">): Promise<unknown> {
  const apiUrl = await runtime.apiUrl();
  const session = await runtime.session();
  if (!session) throw new Error("You are not signed in to Orvane.");
  let response = await requestPlatform(apiUrl, { ...wanted, token: session.accessToken });
  if (response.status === 401) {
    const refreshed = await runtime.refreshSession();
    const token = refreshed.ok && refreshed.session?.accessToken;
    if (token) response = await requestPlatform(apiUrl, { ...wanted, token });
  }
  if (response.status === 404) return undefined;
  if (response.status < 300) return response.body;
  const reason = z.object({ message: z.string() }).safeParse(response.body).data?.message;
  throw new Error(reason ?? `Orvane responded with status ${response.status}.`);
}
