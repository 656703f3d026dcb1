import { type Context, Hono } from "hono";
import { HTTPException } from "hono/http-exception";
import { z } from "zod";
import type { SignedIn } from "../accounts/signed-in";
import type { Platform, Service } from "../platform";
import type { InProject } from "../projects/project-routes";
import type { Projects } from "../projects/service";
import { openEncryption } from "../records/encryption";
import { jsonBody } from "../server/json-body";
import type { Installation, Installations } from "./installations";
import { channelPages, type WebUserOf } from "./pages";

const PATH = "/projects/:projectId/channels";
const KEY_LENGTH_MIN = 16;

/** Connects a bot's channels. They are stand-ins: no message travels through them. */
export function openChannels(
  { folder }: Pick<Platform, "folder">,
  projects: Pick<Projects, "findForUser">,
  installations: Installations,
  webUserOf: WebUserOf,
): Service {
  const { encrypt } = openEncryption(folder);
  const routes = new Hono<InProject>();

  routes.get(`${PATH}/slack/mode`, (context) => context.json({ oauth_available: true }));

  /** Responds with null instead of 404 if the channel is not connected, because browsers log each 404 as an error. */
  routes.get(`${PATH}/:channel/installation`, (context) => {
    const installation = installations.find(context.var.project.projectId, context.req.param("channel"));
    return context.json(installation ? describeInstallation(installation) : null);
  });

  routes.delete(`${PATH}/:channel/installation`, (context) => {
    installations.disconnect(requireInstallation(context, context.req.param("channel")));
    return context.json({});
  });

  routes.post(`${PATH}/sonvik/connect`, jsonBody(z.object({ api_key: z.string().max(1000) })), (context) => {
    const { project, user } = context.var;
    const { api_key: key } = context.req.valid("json");
    if (key.length < KEY_LENGTH_MIN) {
      return context.json({ message: `That key was refused. A key has ${KEY_LENGTH_MIN} or more characters.` }, 400);
    }
    const details = { accountLabel: user.email };
    const wanted = { projectId: project.projectId, channel: "sonvik", details, encryptedKey: encrypt(key) } as const;
    return context.json(describeInstallation(installations.connect(wanted)));
  });

  routes.put(`${PATH}/sonvik/settings`, jsonBody(z.record(z.string(), z.unknown())), (context) => {
    const installation = requireInstallation(context, "sonvik");
    return context.json(describeInstallation(installations.replaceSettings(installation, context.req.valid("json"))));
  });

  return {
    api: new Hono<SignedIn>().route("/", routes),
    pages: channelPages(installations, projects.findForUser, webUserOf),
    eraseBot: installations.eraseBot,
  };

  function requireInstallation(context: Context<InProject>, channel: string): Installation {
    const installation = installations.find(context.var.project.projectId, channel);
    if (!installation) throw new HTTPException(404, { message: "That channel is not connected" });
    return installation;
  }
}

function describeInstallation({ details, installedAt, settings }: Installation): object {
  return { ...details, installedAt, settings };
}
