import { z } from "zod";
import type { AuditTrail, SettingChange } from "../audit/audit-trail";
import type { OpenCollection } from "../records/collection";

const grant = z.union([z.enum(["all", "none"]), z.array(z.string())]);

const projectSchema = z.object({
  projectId: z.string(),
  ownerId: z.string(),
  name: z.string(),
  /** The bot's colour; null lets the app choose one. */
  color: z.string().nullable(),
  isArchived: z.boolean(),
  createdAt: z.string(),
  updatedAt: z.string(),
  sourceItemId: z.string().nullable(),
  agent: z.object({
    name: z.string(),
    description: z.string(),
    /** The bot's instructions, stored verbatim. */
    prompt: z.string(),
    model: z.string().nullable(),
    connectors: grant,
    secrets: grant,
    skills: grant,
  }),
  /** Explicitly set features. All others use their default. */
  features: z.record(z.string(), z.boolean()),
  /** The owner's routing policy: generation settings per model. */
  routing: z.record(z.string(), z.unknown()),
});

/** One bot, with its agent's configuration. */
export type Project = z.infer<typeof projectSchema>;

export interface NewProject {
  readonly name: string;
  readonly color?: string;
  readonly description?: string | undefined;
  readonly prompt?: string | undefined;
  readonly sourceItemId?: string | undefined;
}

const STARTER = {
  name: "general",
  description: "Generic Orvane general knowledge worker.",
  prompt: "You help with everyday work: you answer questions, write, plan, and work with files on your own computer.",
};

export interface ProjectRecords {
  /** Returns the user's projects, oldest first, without archived ones. */
  ofUser(userId: string): Project[];
  hasEverHadOne(userId: string): boolean;
  /** Returns all projects, including archived ones. */
  all(): Project[];
  find(projectId: string): Project | undefined;
  add(ownerId: string, wanted: NewProject, at?: Date): Project;
  /** Changes a project. Changes of settings are recorded in the audit trail, by default with a user as the actor. */
  change(projectId: string, changes: (current: Project) => Partial<Project>, actor?: SettingChange["actor"]): Project;
}

export function openProjectRecords(records: OpenCollection, audit: AuditTrail): ProjectRecords {
  const projects = records("projects", projectSchema);
  return {
    ofUser: (userId) => projects.values().filter((project) => project.ownerId === userId && !project.isArchived),
    hasEverHadOne: (userId) => projects.values().some((project) => project.ownerId === userId),
    all: () => projects.values(),
    find: (projectId) => projects.get(projectId),
    add(ownerId, { name, color, description, prompt, sourceItemId }, at = new Date()) {
      const now = at.toISOString();
      const project: Project = {
        projectId: crypto.randomUUID(),
        ownerId,
        name,
        color: color ?? null,
        isArchived: false,
        createdAt: now,
        updatedAt: now,
        sourceItemId: sourceItemId ?? null,
        agent: {
          name: STARTER.name,
          description: description ?? STARTER.description,
          prompt: prompt ?? STARTER.prompt,
          model: null,
          connectors: "all",
          secrets: "all",
          skills: "all",
        },
        features: {},
        routing: {},
      };
      projects.put(project.projectId, project);
      return project;
    },
    change(projectId, changes, actor = "human") {
      const project = projects.get(projectId);
      if (!project) throw new Error(`There is no project ${projectId}`);
      const changed = { ...project, ...changes(project), updatedAt: new Date().toISOString() };
      projects.put(projectId, changed);
      for (const resource of changedSettings(project, changed))
        audit.record({ projectId, actor, action: "changed", resource });
      return changed;
    },
  };
}

/** The audited settings of a bot, by their names in the audit trail. */
const SETTINGS: Readonly<Record<string, (project: Project) => unknown>> = {
  name: ({ name }) => name,
  blurb: ({ agent }) => agent.description,
  instructions: ({ agent }) => agent.prompt,
  model: ({ agent }) => agent.model,
  skills: ({ agent }) => agent.skills,
  connected_apps: ({ agent }) => agent.connectors,
  features: ({ features }) => features,
  effort: ({ routing }) => routing,
};

function changedSettings(before: Project, after: Project): string[] {
  return Object.entries(SETTINGS)
    .filter(([, read]) => JSON.stringify(read(before)) !== JSON.stringify(read(after)))
    .map(([name]) => name);
}
