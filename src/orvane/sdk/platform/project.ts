import { QUIET, type RestOptions, sdkRest } from "../rest/rest";
import { type SessionHandle, sessionFacade } from "../session/session-handle";
import { projectAccess } from "./access";
import { type AuditFilter, auditQuery } from "./accounts";
import { type AgentScope, setAgentScope } from "./agent-scope";
import { projectApps } from "./apps";
import { projectChannels } from "./channels";
import { projectChangeRequests, projectFiles, projectGit } from "./code";
import { projectConnectors, projectPolicies } from "./connectors";
import { projectGateway } from "./gateway";
import { projects, setProjectFeature } from "./projects";
import { projectRooms } from "./rooms";
import { projectSecrets } from "./secrets";
import { claimWarm, createSession, ensureWarm, listSessions } from "./sessions";

/** The operations on one project. The object has no state except the project's id. */
export function projectFacade(project: string) {
  const path = `/projects/${project}`;
  return {
    get: (options?: RestOptions) => projects.get(project, options),
    detail: (options?: RestOptions) => projects.detail(project, options),
    update: (changes: object) => projects.update(project, changes),
    archive: () => projects.archive(project),
    llmCatalog: (options?: RestOptions) => projects.llmCatalog(project, options),
    modelPicker: (options?: RestOptions) => projects.modelPicker(project, options),
    sandboxHealth: () => projects.sandboxHealth(project),
    onboardingComplete: (completed: boolean) => sdkRest.patch(`${path}/onboarding`, { completed }),
    audit: ({ projectId: _, ...filter }: AuditFilter = {}) =>
      sdkRest.get(`${path}/audit`, { query: auditQuery(filter) }),

    tokens: {
      list: () => sdkRest.get(`${path}/cli-token`),
      create: (token: object = {}) => sdkRest.post(`${path}/cli-token`, token),
      revoke: (token: string) => sdkRest.delete(`${path}/cli-token/${token}`),
    },

    /** Links to pages where the user enters a secret or connects an app, so that secrets stay out of the chat. */
    setupLinks: {
      requestSecret: ({ expiresInMinutes, ...request }: SecretRequest) =>
        sdkRest.post(
          `${path}/secret-requests`,
          { ...request, expires_in_minutes: expiresInMinutes },
          { failure: "Failed to mint secret-entry link" },
        ),
      requestConnector: ({ slug, expiresInMinutes }: { readonly slug: string; readonly expiresInMinutes?: number }) =>
        sdkRest.post(
          `${path}/connect-requests`,
          { slug, expires_in_minutes: expiresInMinutes },
          { failure: "Failed to mint connect link" },
        ),
    },

    validateManifest: (raw: string) =>
      sdkRest.post(`${path}/manifest/validate`, { raw }, { failure: "Failed to validate manifest" }),
    gitToken: () => sdkRest.post(`${path}/git-token`, {}, { failure: "Failed to mint git token" }),

    access: projectAccess(project),

    connectors: projectConnectors(project),
    policies: projectPolicies(project),
    secrets: projectSecrets(project),
    channels: projectChannels(project),

    files: projectFiles(project),
    git: projectGit(project),
    changeRequests: projectChangeRequests(project),
    apps: projectApps(project),
    gateway: projectGateway(project),

    rooms: projectRooms(project),

    triggers: {
      list: () => sdkRest.get(`${path}/triggers`),
      create: (trigger: object) => sdkRest.post(`${path}/triggers`, trigger),
      update: (trigger: string, changes: object) => sdkRest.patch(`${path}/triggers/${trigger}`, changes),
      remove: (trigger: string) => sdkRest.delete(`${path}/triggers/${trigger}`),
      fire: (trigger: string) => sdkRest.post(`${path}/triggers/${trigger}/fire`, {}),
      setActivation: (paused: boolean) => sdkRest.patch(`${path}/triggers/activation`, { paused }),
    },

    sessions: {
      list: (options?: { readonly scope?: string }) => listSessions(project, options),
      create: (session?: object) => createSession(project, session),
      ensureWarm: () => ensureWarm(project),
      claimWarm: (claim: object) => claimWarm(project, claim),
    },

    review: {
      list: (query?: { readonly segment?: string; readonly kind?: string }) =>
        sdkRest.get(`${path}/review/items`, { ...QUIET, query }),
      get: (item: string) => sdkRest.get(`${path}/review/items/${item}`),
      submit: (item: object) => sdkRest.post(`${path}/review/items`, item),
      act: (item: string, action: object) => sdkRest.post(`${path}/review/items/${item}/act`, action),
      bulkAct: (actions: object) => sdkRest.post(`${path}/review/bulk`, actions),
    },

    approvals: {
      list: (options?: RestOptions) => sdkRest.get(`${path}/approvals`, options),
      resolve: (approval: string, decision: string) => sdkRest.post(`${path}/approvals/${approval}`, { decision }),
      sessionsNeedingInput: (options?: RestOptions) => sdkRest.get(`${path}/approvals/needs-input`, options),
    },

    updateFeatureFlag: (feature: string, enabled: boolean) => setProjectFeature(project, feature, enabled),
    updateExperimentalFeature: (feature: string, enabled: boolean) =>
      sdkRest.patch(`${path}/experimental`, { feature, enabled }),

    modelDefaults: {
      get: () => sdkRest.get(`${path}/model-defaults`),
      set: (defaults: object) => sdkRest.put(`${path}/model-defaults`, defaults),
      clear: (query: { readonly scope: string; readonly agentName?: string }) =>
        sdkRest.delete(`${path}/model-defaults`, { query }),
    },
    setDefaultAgent: (agent: string) => sdkRest.put(`${path}/default-agent`, { agent }),
    setAgentScope: (agent: string, scope: AgentScope) => setAgentScope(project, agent, scope),

    sandbox: {
      list: () => sdkRest.get(`${path}/sandboxes`),
      snapshots: () => sdkRest.get(`${path}/snapshots`),
      rebuildSnapshot: (slug?: string) => sdkRest.post(`${path}/snapshots/rebuild`, { slug }),
      fixWithAgent: () => sdkRest.post(`${path}/snapshots/fix-with-agent`, {}),
      createTemplate: (template: object) => sdkRest.post(`${path}/sandbox-templates`, template),
      updateTemplate: (template: string, changes: object) =>
        sdkRest.patch(`${path}/sandbox-templates/${template}`, changes),
      removeTemplate: (template: string) => sdkRest.delete(`${path}/sandbox-templates/${template}`),
      buildTemplate: (template: string) => sdkRest.post(`${path}/sandbox-templates/${template}/build`, {}),
      setProvider: (provider: string) => sdkRest.patch(`${path}/sandbox-provider`, { provider }),
    },

    session: (session: string): SessionHandle => sessionFacade(project, session),
  };
}

export interface SecretRequest {
  readonly names: readonly string[];
  readonly labels?: Readonly<Record<string, string>>;
  readonly descriptions?: Readonly<Record<string, string>>;
  readonly scope?: string;
  readonly expiresInMinutes?: number;
}
