import type { CodeRuntime } from "@shared/code/desktop-modules";
import { z } from "zod";
import { isPicture, openChatFile } from "../../phone-access/chat-files";
import { requestPlatform } from "../../platform-request";

const platformRequest = z.object({
  method: z.enum(["GET", "POST", "DELETE"]),
  path: z.string().startsWith("/"),
  token: z.string(),
  body: z.unknown().optional(),
});

/**
 * Registers the channels for the app's settings, for the pictures in a chat's folder and for requests to the platform.
 * The code page cannot send those itself, because the platform accepts only the main page's origin.
 */
export function register(runtime: CodeRuntime): void {
  runtime.handle("orvane:app-info", async () => ({ apiUrl: await runtime.apiUrl(), skin: runtime.skin() }));
  runtime.handle("orvane:platform:request", async (_page, request) =>
    requestPlatform(await runtime.apiUrl(), platformRequest.parse(request)),
  );
  runtime.handle("orvane:chat-picture", async (_page, folder, path) => {
    if (!isPicture(String(path))) throw new Error("That is not a picture");
    const { mime, bytes } = await openChatFile(String(folder), String(path));
    return `data:${mime};base64,${bytes.toString("base64")}`;
  });
}
