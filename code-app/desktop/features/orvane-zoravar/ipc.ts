import type { CodeRuntime } from "@shared/code/desktop-modules";
import { z } from "zod";
import { requestPlatform } from "../../platform-request";

const platformRequest = z.object({
  method: z.enum(["GET", "POST", "DELETE"]),
  path: z.string().startsWith("/"),
  token: z.string(),
  body: z.unknown().optional(),
});

/**
 * Registers the channels for the app's settings and for requests to the platform. The code page cannot send those
 * itself, because the platform accepts only the main page's origin.
 */
export function register(runtime: CodeRuntime): void {
  runtime.handle("orvane:app-info", async () => ({ apiUrl: await runtime.apiUrl(), skin: runtime.skin() }));
  runtime.handle("orvane:platform:request", async (_page, request) =>
    requestPlatform(await runtime.apiUrl(), platformRequest.parse(request)),
  );
}
