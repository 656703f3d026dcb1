import { isRecord } from "@shared/values/is-record";
import { z } from "zod";
import { sha256Hex } from "@/lib/text/utf8";
import { sdkRest } from "../rest/rest";

export interface ArchiveUpload {
  /** The archive's MIME type; gzip by default. */
  readonly mediaType?: string;
  readonly onProgress?: (sentBytes: number, totalBytes: number) => void;
  readonly signal?: AbortSignal;
}

const registration = z.object({
  artifact: z.object({ artifact_id: z.string() }),
  upload: z.object({ url: z.string(), max_bytes: z.number().optional() }).optional(),
});

/** The web apps that a project publishes. */
export function projectApps(project: string) {
  const path = `/projects/${project}/apps`;
  const appPath = (app: string) => `${path}/${app}`;
  const artifacts = {
    register: (artifact: object) =>
      sdkRest.post(`${path}/artifacts`, artifact, { failure: "Failed to register App artifact" }),
    uploadArchive: (bytes: Uint8Array<ArrayBuffer> | ArrayBuffer | Blob, options: ArchiveUpload = {}) =>
      uploadArchive(artifacts, bytes, options),
    finalize: (artifact: string, content: object) =>
      sdkRest.post(`${path}/artifacts/${artifact}/finalize`, content, { failure: "Failed to finalize App artifact" }),
  };
  return {
    list: async () => fieldOf(await sdkRest.get(path, { failure: "Failed to list Apps" }), "apps"),
    create: (app: object) => sdkRest.post(path, app, { failure: "Failed to create App" }),
    get: (app: string) => sdkRest.get(appPath(app), { failure: "Failed to load App" }),
    update: (app: string, changes: object) => sdkRest.patch(appPath(app), changes, { failure: "Failed to update App" }),
    remove: (app: string) => sdkRest.delete(appPath(app), { failure: "Failed to delete App" }),
    access: {
      get: (app: string) => sdkRest.get(`${appPath(app)}/access`, { failure: "Failed to load App access policy" }),
      update: (app: string, policy: object) =>
        sdkRest.patch(`${appPath(app)}/access`, policy, { failure: "Failed to update App access policy" }),
      session: (app: string) =>
        sdkRest.post(`${appPath(app)}/access-session`, {}, { failure: "Failed to create App access session" }),
    },
    artifacts,
    deployments: {
      create: (app: string, deployment: object) =>
        sdkRest.post(`${appPath(app)}/deployments`, deployment, { failure: "Failed to create App deployment" }),
      list: async (app: string) => {
        const response = await sdkRest.get(`${appPath(app)}/deployments`, {
          failure: "Failed to list App deployments",
        });
        return fieldOf(response, "deployments");
      },
      get: (app: string, deployment: string) =>
        sdkRest.get(`${appPath(app)}/deployments/${deployment}`, { failure: "Failed to load App deployment" }),
      logs: (app: string, deployment: string, { after, limit }: { after?: string | number; limit?: number } = {}) =>
        sdkRest.get(`${appPath(app)}/deployments/${deployment}/logs`, {
          query: { after, limit },
          failure: "Failed to load App logs",
        }),
    },
    start: (app: string) => sdkRest.post(`${appPath(app)}/start`, {}, { failure: "Failed to start App" }),
    stop: (app: string) => sdkRest.post(`${appPath(app)}/stop`, {}, { failure: "Failed to stop App" }),
    rollback: (app: string, deployment: string) =>
      sdkRest.post(`${appPath(app)}/rollback`, { deployment_id: deployment }, { failure: "Failed to roll back App" }),
  };
}

interface Artifacts {
  register(artifact: object): Promise<unknown>;
  finalize(artifact: string, content: object): Promise<unknown>;
}

/** Uploads an archive to the URL that the platform provides. That storage service must not receive the user's token. */
async function uploadArchive(
  { register, finalize }: Artifacts,
  source: Uint8Array<ArrayBuffer> | ArrayBuffer | Blob,
  { mediaType = "application/gzip", onProgress, signal }: ArchiveUpload,
): Promise<unknown> {
  const bytes = source instanceof Uint8Array ? source : new Uint8Array(await new Response(source).arrayBuffer());
  const { artifact, upload } = registration.parse(await register({ kind: "archive", media_type: mediaType }));
  if (!upload) throw new Error("App artifact registration did not return an upload URL");
  const { url, max_bytes: limit } = upload;
  if (limit !== undefined && bytes.length > limit) throw new Error(`App artifact exceeds ${limit} bytes`);
  onProgress?.(0, bytes.length);
  const response = await fetch(url, {
    method: "PUT",
    headers: { "content-type": mediaType, "x-upsert": "false" },
    body: new Blob([bytes], { type: mediaType }),
    ...(signal && { signal }),
  });
  if (!response.ok) {
    const reason = await response.text();
    throw new Error(`App artifact upload failed with HTTP ${response.status}${reason && `: ${reason}`}`);
  }
  onProgress?.(bytes.length, bytes.length);
  return finalize(artifact.artifact_id, { sha256: await sha256Hex(bytes), size_bytes: bytes.length });
}

function fieldOf(response: unknown, field: string): unknown {
  return isRecord(response) ? response[field] : undefined;
}
