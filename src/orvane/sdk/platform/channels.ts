import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { isRecord } from "@shared/values/is-record";
import { QUIET, sdkRest } from "../rest/rest";

const EMAIL_CONNECTOR = "zendrel_email";

type Fields = Readonly<Record<string, unknown>>;

export interface EmailInstallation extends Fields {
  readonly connectionId: unknown;
  readonly connectorSlug: unknown;
  readonly senderPolicy: Fields & { readonly sendMode: "draft" | "direct" };
}

export interface SlackFile {
  readonly channel: string;
  readonly filename: string;
  readonly contentBase64: string;
  readonly comment?: string;
  readonly threadTs?: string;
}

/** The message channels of a project's bot: Slack, email and meetings. */
export function projectChannels(project: string) {
  const path = `/projects/${encodeURIComponent(project)}/channels`;
  return {
    slack: {
      /** The Slack installation; null if there is none or it cannot be read. */
      installation: () => fallbackIfUnreadable(sdkRest.get(`${path}/slack/installation`, QUIET), null),
      connect: (settings: object) =>
        sdkRest.post(`${path}/slack/connect`, settings, { ...QUIET, failure: "Failed to connect" }),
      mode: () =>
        fallbackIfUnreadable(sdkRest.get(`${path}/slack/mode`, QUIET), { oauth_available: false, install_url: null }),
      manifest: () =>
        sdkRest.get(`/webhooks/slack/${encodeURIComponent(project)}/manifest`, {
          ...QUIET,
          failure: "Failed to load Slack manifest",
        }),
      disconnect: () => deleteConnection(`${path}/slack/installation`, "Failed to disconnect"),
      getFile: (url: string) =>
        sdkRest.get(`${path}/slack/file`, { ...QUIET, query: { url }, failure: "Failed to download Slack file" }),
      uploadFile: ({ channel, filename, contentBase64, comment, threadTs }: SlackFile) =>
        sdkRest.post(
          `${path}/slack/file/upload`,
          { channel, filename, content_base64: contentBase64, comment, thread_ts: threadTs },
          { ...QUIET, failure: "Failed to upload Slack file" },
        ),
    },
    email: {
      /** The email installation; null if there is none or it cannot be read. */
      installation: async (slug?: string): Promise<EmailInstallation | null> => {
        const query = { connector_slug: slug };
        const response = await fallbackIfUnreadable(
          sdkRest.get(`${path}/email/installation`, { ...QUIET, query }),
          null,
        );
        return response === null ? null : emailInstallation(response);
      },
      mode: () =>
        fallbackIfUnreadable(sdkRest.get(`${path}/email/mode`, QUIET), {
          provider: "agentmail",
          managed_available: false,
        }),
      connect: async (settings: object) =>
        emailInstallation(
          await sdkRest.post(`${path}/email/connect`, settings, { ...QUIET, failure: "Failed to connect email" }),
        ),
      agentmailOptions: async (account: object) => {
        const response = await sdkRest.post(`${path}/email/agentmail-options`, account, {
          ...QUIET,
          failure: "Failed to load AgentMail inboxes",
        });
        const { inboxes, domains } = fieldsOf(response);
        return { inboxes: listOf(inboxes), domains: listOf(domains) };
      },
      disconnect: (slug?: string) =>
        deleteConnection(`${path}/email/installation`, "Failed to disconnect email", { connector_slug: slug }),
      updatePolicy: async (slug: string | undefined, policy: object) =>
        emailInstallation(
          await sdkRest.patch(
            `${path}/email/installation`,
            { connector_slug: slug || EMAIL_CONNECTOR, sender_policy: policy },
            { ...QUIET, failure: "Failed to update email policy" },
          ),
        ),
    },
    voice: {
      setBotName: (name: string) =>
        sdkRest.put(`${path}/meet/name`, { name }, { ...QUIET, failure: "Failed to save name" }),
    },
  };
}

function fallbackIfUnreadable<Fallback>(request: Promise<unknown>, fallback: Fallback): Promise<unknown> {
  return request.catch(ignored("a channel that cannot be read counts as not connected", fallback));
}

async function deleteConnection(
  path: string,
  failure: string,
  query: Readonly<Record<string, string | undefined>> = {},
) {
  try {
    await sdkRest.delete(path, { ...QUIET, query });
  } catch (error) {
    throw new Error(reasonOf(error) || failure);
  }
}

/** Normalises an email installation: accepts the fields' older names and adds defaults for missing ones. */
function emailInstallation(response: unknown): EmailInstallation {
  const fields = fieldsOf(response);
  const policy = fieldsOf(fields.senderPolicy ?? fields.sender_policy);
  return {
    ...fields,
    connectionId: fields.connectionId ?? fields.connection_id ?? null,
    connectorSlug:
      fields.connectorSlug ??
      fields.connector_slug ??
      fields.connectionSlug ??
      fields.connection_slug ??
      EMAIL_CONNECTOR,
    senderPolicy: { ...policy, sendMode: policy.sendMode === "draft" ? "draft" : "direct" },
  };
}

function fieldsOf(value: unknown): Fields {
  return isRecord(value) ? value : {};
}

function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}
