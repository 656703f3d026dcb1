import type { CodeRuntime } from "@shared/code/desktop-modules";
import { z } from "zod";

const REQUEST_TIMEOUT_MS = 40_000;

const platformRequest = z.object({
  method: z.enum(["GET", "POST", "DELETE"]),
  path: z.string().startsWith("/"),
  token: z.string(),
  body: z.unknown().optional(),
});

/** The page reaches the platform through the shell, because the platform allows only the main page's origin. */
export function register(runtime: CodeRuntime): void {
  runtime.handle("orvane:app-info", async () => ({ apiUrl: await runtime.apiUrl(), skin: runtime.skin() }));
  runtime.handle("orvane:platform:request", async (_page, request) => {
    const { method, path, token, body } = platformRequest.parse(request);
    const response = await fetch((await runtime.apiUrl()) + path, {
      method,
      headers: { authorization: `Bearer ${token}`, "content-type": "application/json" },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
    }).catch(() => {
      throw new Error("Orvane is unreachable right now.");
    });
    return { status: response.status, body: await response.json().catch(() => null) };
  });
}
