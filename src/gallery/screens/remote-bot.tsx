import { useEffect } from "react";
import { MainScreen } from "@/frame/main-screen";
import type { Bot } from "@/lib/records/bot";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPatch, registerPost } from "@/orvane/backend/router/router";
import { useDispatch } from "@/store";
import { installRemoteClient } from "../computers/remote-client";
import { ScriptedDesktop } from "../computers/scripted-desktop";
import { ProviderServer } from "../providers/provider-server";
import type { ScriptedState } from "../server/scripted-state";

/** The app as the remote client of a host that allows it to change a bot's profile. */
export function Screen() {
  const dispatch = useDispatch();
  useEffect(() => dispatch({ type: "toggleSettings", open: true }), [dispatch]);
  return (
    <div className="min-w-0 flex-1">
      <MainScreen />
    </div>
  );
}

export function setUpServer(state: ScriptedState): void {
  new ProviderServer(state).connectVoice("fish");
  installRemoteClient(new ScriptedDesktop());
  registerPatch("/api/bots/:id/profile", async ({ params, body }) => {
    const known = state.bots.find(({ id }) => id === params.id);
    if (!known) throw new HttpError("No such agent on the host", 404);
    const bot: Bot = { ...known, ...(await body()) };
    state.bots = state.bots.map((other) => (other.id === bot.id ? bot : other));
    return jsonResponse({ bot });
  });

  const pictures = new Map<string, Blob>();
  registerPost("/api/attachments", async ({ request }) => {
    const picture = await request.blob();
    const name = `${crypto.randomUUID()}.${picture.type === "image/jpeg" ? "jpg" : picture.type.replace("image/", "")}`;
    pictures.set(name, picture);
    return jsonResponse({ path: `/attachments/${name}`, mime: picture.type, bytes: picture.size });
  });
  registerGet("/api/attachments/:name", ({ params }) => new Response(pictures.get(params.name)));
}
