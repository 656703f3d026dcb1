import { isRecord } from "@shared/values/is-record";
import { tryParseJson } from "@shared/values/try-parse-json";
import { backendUrl } from "../configuration";
import { SdkApiError } from "../errors";
import { QUIET, sdkRest } from "../rest/rest";
import { sandboxFetch } from "../runtime/sandbox-fetch";

/** One action of a connector, as a tool for an agent. */
export interface ConnectorTool {
  /** The tool's name: the connector's slug, a dot and the action's path. */
  readonly tool: string;
  readonly connector: string;
  readonly action: string;
  readonly risk: unknown;
  readonly description: string | undefined;
  readonly inputSchema: unknown;
}

export interface AttachmentInfo {
  readonly filename: string;
  readonly contentType: string;
  /** The Content-Disposition of the uploaded file; "attachment" by default. */
  readonly contentDisposition?: string;
  readonly contentId?: string;
}

const SEARCH_LIMIT = 20;
const UPLOAD_TIMEOUT_MS = 60_000;

export const connectStatus = () => sdkRest.get("/connectors/connect-status");

/** The catalogue of connectors and their tools, for a project or, without one, for the user. */
export function connectorTools(project?: string) {
  const path = project === undefined ? "/connectors" : projectPath(project);
  const catalog = async (): Promise<unknown[]> => listIn(await sdkRest.get(`${path}/catalog`), "connectors");
  const tools = async () => (await catalog()).flatMap(toolsOf);
  return {
    catalog,
    tools,
    /**
     * Searches the tools. Those that contain the whole query come first, followed by those that contain each of its
     * words.
     */
    async search(query = "", { limit = SEARCH_LIMIT }: { readonly limit?: number } = {}): Promise<ConnectorTool[]> {
      const wanted = query.trim().toLowerCase();
      const words = wanted.split(/\s+/);
      const textOf = ({ tool, description = "" }: ConnectorTool) => `${tool} ${description}`.toLowerCase();
      const all = await tools();
      const exact = all.filter((tool) => textOf(tool).includes(wanted));
      const loose = all.filter((tool) => !exact.includes(tool) && words.every((word) => textOf(tool).includes(word)));
      return [...exact, ...loose].slice(0, limit);
    },
    describe: async (name: string) => (await tools()).find(({ tool }) => tool === name) ?? null,
    async call(tool: string, args: object = {}): Promise<unknown> {
      const point = tool.indexOf(".");
      const connector = tool.slice(0, Math.max(point, 0)).trim();
      const action = tool.slice(point + 1).trim();
      if (!connector || !action) throw new Error("tool must use the connector.action format");
      return sdkRest.post(`${path}/call`, { connector, action, args });
    },
    uploadAttachment: (bytes: BufferSource | Blob, info: AttachmentInfo) =>
      uploadAttachment(`${path}/attachments`, bytes, info),
  };
}

/** A project's connectors, with their settings and connected accounts. */
export function projectConnectors(project: string) {
  const path = `${projectPath(project)}/connectors`;
  const connectorPath = (slug: string) => `${path}/${encodeURIComponent(slug)}`;
  const connections = `/projects/${project}/connections`;
  return {
    ...connectorTools(project),
    list: () => sdkRest.get(path, QUIET),
    create: (connector: object) => sdkRest.post(path, connector),
    remove: (slug: string) => sdkRest.delete(connectorPath(slug)),
    sync: () => sdkRest.post(`${path}/sync`, {}),
    config: (slug: string) => sdkRest.get(`${connectorPath(slug)}/config`),
    setName: (slug: string, name: string) => sdkRest.put(`${connectorPath(slug)}/name`, { name }),
    setCredentialMode: (slug: string, mode: string) => sdkRest.put(`${connectorPath(slug)}/credential-mode`, { mode }),
    setAuthorizationStrategy: (slug: string, strategy: string) =>
      sdkRest.put(`${connectorPath(slug)}/authorization-strategy`, { authorization_strategy: strategy }),
    setCredential: (slug: string, credential: string | object) =>
      sdkRest.put(
        `${connectorPath(slug)}/credential`,
        typeof credential === "string" ? { value: credential } : credential,
      ),
    setSensitive: (slug: string, sensitive: boolean) => sdkRest.put(`${connectorPath(slug)}/sensitive`, { sensitive }),
    auth: { discover: (wanted: object) => sdkRest.post(`${path}/auth-discovery`, wanted) },
    policies: {
      get: (slug: string) => sdkRest.get(`${connectorPath(slug)}/policies`),
      set: (slug: string, policies: unknown) => sdkRest.put(`${connectorPath(slug)}/policies`, { policies }),
    },
    pipedream: {
      listApps: (wanted: string | AppQuery = {}, cursor?: string) => {
        const { q, category, limit, ...query } = typeof wanted === "string" ? { q: wanted, cursor } : wanted;
        return sdkRest.get(`${projectPath(project)}/pipedream/apps`, {
          query: { q, category, cursor: query.cursor, limit: limit || undefined },
        });
      },
      listSections: ({ perCategory, maxCategories }: { perCategory?: number; maxCategories?: number } = {}) =>
        sdkRest.get(`${projectPath(project)}/pipedream/sections`, {
          query: { perCategory: perCategory || undefined, maxCategories: maxCategories || undefined },
        }),
      connect: (slug: string) => sdkRest.post(`${connectorPath(slug)}/connect`, {}),
      finalize: (slug: string) => sdkRest.post(`${connectorPath(slug)}/connect/finalize`, {}),
    },
    discover: {
      list: (q?: string, cursor?: string) =>
        sdkRest.get(`${projectPath(project)}/discover/connectors`, { query: { q, cursor } }),
      detail: (id: string) => sdkRest.get(`${projectPath(project)}/discover/connectors/detail`, { query: { id } }),
    },
    connections: {
      list: () => sdkRest.get(connections),
      listAll: () => sdkRest.get(`${connections}/all`),
      reconcile: (connection: object) => sdkRest.post(connections, connection),
      reconcileMember: (connection: object) => sdkRest.post(`${connections}/me`, connection),
      updateCredential: (connection: string, credential: object) =>
        sdkRest.put(`${connections}/${connection}/credential`, credential),
      revoke: (connection: string) => sdkRest.put(`${connections}/${connection}/revoke`, {}),
      activate: (connection: string) => sdkRest.put(`${connections}/${connection}/activate`, {}),
      setDefault: (connection: string) => sdkRest.put(`${connections}/${connection}/default`, {}),
      pipedreamConnect: (connection: string, options: object = {}) =>
        sdkRest.post(`${connections}/${connection}/connect`, options),
      pipedreamFinalize: (connection: string) => sdkRest.post(`${connections}/${connection}/connect/finalize`, {}),
    },
  };
}

interface AppQuery {
  readonly q?: string | undefined;
  readonly category?: string;
  readonly cursor?: string | undefined;
  readonly limit?: number;
}

/** The approval policies that apply to all of a project's connectors. */
export function projectPolicies(project: string) {
  const path = `${projectPath(project)}/policies`;
  return {
    list: () => sdkRest.get(path),
    set: (policies: unknown, defaultMode?: string) => sdkRest.put(path, { policies, defaultMode }),
  };
}

function projectPath(project: string): string {
  return `/connectors/projects/${encodeURIComponent(project)}`;
}

function listIn(value: unknown, key: string): unknown[] {
  const list = isRecord(value) ? value[key] : undefined;
  return Array.isArray(list) ? list : [];
}

function toolsOf(entry: unknown): ConnectorTool[] {
  if (!isRecord(entry)) return [];
  const connector = String(entry.slug);
  return listIn(entry, "actions")
    .filter(isRecord)
    .map(({ path, name, description, risk, inputSchema }) => ({
      tool: `${connector}.${path}`,
      connector,
      action: String(path),
      risk,
      description: [description, name].find((text) => typeof text === "string" && text !== "") as string | undefined,
      inputSchema,
    }));
}

async function uploadAttachment(endpoint: string, bytes: BufferSource | Blob, info: AttachmentInfo): Promise<unknown> {
  const filename = info.filename.trim();
  const contentType = info.contentType.trim();
  const contentId = info.contentId?.trim();
  if (!filename) throw new Error("filename is required");
  if (!contentType) throw new Error("contentType is required");
  const response = await sandboxFetch(
    backendUrl().replace(/\/+$/, "") + endpoint,
    {
      method: "POST",
      headers: {
        "Content-Type": contentType,
        "X-Zendrel-Attachment-Filename": encodeURIComponent(filename),
        "X-Zendrel-Attachment-Disposition": info.contentDisposition || "attachment",
        ...(contentId && { "X-Zendrel-Attachment-Content-Id": encodeURIComponent(contentId) }),
      },
      body: bytes,
    },
    { timeoutMs: UPLOAD_TIMEOUT_MS },
  );
  const text = await response.text();
  const body = text === "" ? null : (tryParseJson(text) ?? text);
  if (response.ok) return body;
  const { reason, error, message, detail, code } = isRecord(body) ? body : {};
  const words = [reason, error, message, detail].find((part) => typeof part === "string" && part !== "");
  throw new SdkApiError(typeof words === "string" ? words : `HTTP ${response.status}`, {
    status: response.status,
    code: String(code ?? response.status),
    details: body,
    response,
    endpoint,
  });
}
