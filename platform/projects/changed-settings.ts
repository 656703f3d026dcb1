import type { Project } from "./project-records";

/** The settings of a bot, by their names in the audit trail. */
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

export function changedSettings(before: Project, after: Project): string[] {
  return Object.entries(SETTINGS)
    .filter(([, read]) => JSON.stringify(read(before)) !== JSON.stringify(read(after)))
    .map(([name]) => name);
}
