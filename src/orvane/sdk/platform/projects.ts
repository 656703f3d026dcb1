import { z } from "zod";
import { QUIET, type RestOptions, sdkRest } from "../rest/rest";
import { createSession, listSessions } from "./sessions";

const PROVISION_TIMEOUT_MS = 120_000;
const HEALTH_TIMEOUT_MS = 15_000;

/** The user's projects. Each bot is one project. */
export const projects = {
  list: () => sdkRest.get("/projects"),
  listForAccount: (account?: string) => sdkRest.get("/projects", { query: { account_id: account } }),
  get: (project: string, options?: RestOptions) => sdkRest.get(`/projects/${project}`, options),
  detail: readDetail,
  create: (project: object) => sdkRest.post("/projects", project),
  createRepo: (repository: object) => sdkRest.post("/projects/create-repo", repository),
  provision: (project: object, options?: RestOptions) =>
    sdkRest.post(
      "/projects/provision",
      { seed_starter: true, ...project },
      { timeout: PROVISION_TIMEOUT_MS, ...options },
    ),
  update: (project: string, changes: object) => sdkRest.patch(`/projects/${project}`, changes),
  archive: (project: string) => sdkRest.delete(`/projects/${project}`),
  llmCatalog: (project: string, options?: RestOptions) =>
    sdkRest.get(`/projects/${project}/llm-catalog`, { ...QUIET, ...options }),
  modelPicker: (project: string, options?: RestOptions) =>
    sdkRest.get(`/projects/${project}/model-picker`, { ...QUIET, ...options }),
  sandboxHealth: (project: string) =>
    sdkRest.get(`/projects/${project}/sandbox-health`, { ...QUIET, timeout: HEALTH_TIMEOUT_MS }),
  sandboxTemplates: (project: string) => sdkRest.get(`/projects/${project}/sandboxes`),
  sessions: listSessions,
  createSession,
};

/** Enables or disables a feature of a project. Rejects with status 403 if the user may not change the project. */
export function setProjectFeature(project: string, feature: string, enabled: boolean): Promise<unknown> {
  return sdkRest.patch(`/projects/${project}/features`, { feature, enabled });
}

const detailSchema = z.looseObject({
  config: z.looseObject({
    default_agent: z.string().nullish(),
    open_code_default_agent: z.string().nullish(),
  }),
});

/** Reads a project's detail and normalises the legacy name of its default agent field. */
async function readDetail(project: string, options?: RestOptions): Promise<unknown> {
  const response = await sdkRest.get(`/projects/${project}/detail`, { ...QUIET, ...options });
  const detail = detailSchema.safeParse(response).data;
  if (!detail) return response;
  const { config } = detail;
  const agent = config.default_agent || config.open_code_default_agent || null;
  return { ...detail, config: { ...config, default_agent: agent } };
}
