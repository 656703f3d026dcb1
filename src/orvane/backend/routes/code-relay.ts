import { forgetPairedComputer } from "@/lib/phone/paired-computer";
import { onBeforeSignOut } from "@/lib/session/identity";
import { registerDelete, registerGet, registerPost } from "../router/router";

const loadPairing = () => import("../runtime/code-relay/pairing");
const loadRelay = () => import("../runtime/code-relay/relay");

/**
 * Routes with which the phone follows and controls the Orvane Code chats on the user's computer. Data that cannot be
 * read yields a response with `ok: false`; a command or photo that did not reach the computer yields an error.
 */
export function registerCodeAppRelayRoutes(): void {
  registerGet("/api/ide/pairing", async () => (await loadPairing()).readPairing());
  registerPost("/api/ide/pairing", async ({ body }) => (await loadPairing()).pairWithComputer((await body()).link));
  registerDelete("/api/ide/pairing", async () => (await loadPairing()).unpairComputer());
  registerGet("/api/ide/state", async () => (await loadRelay()).readState());
  registerGet("/api/ide/agent", async ({ url: { searchParams } }) =>
    (await loadRelay()).readAgent(searchParams.get("id") ?? "", searchParams.get("file") ?? ""),
  );
  registerPost("/api/ide/command", async ({ body, attempt }) => (await loadRelay()).sendCommand(await body(), attempt));
  registerPost("/api/ide/upload", async ({ body }) => (await loadRelay()).uploadPhoto(await body()));
  registerGet("/api/ide/media/:id", async ({ params }) => (await loadRelay()).readMedia(params.id));
  registerGet("/api/ide/result/:id", async ({ params }) => (await loadRelay()).readResult(params.id));
  // The phone's next user must not be able to control the computer or read its chats.
  onBeforeSignOut(forgetPairedComputer);
}
