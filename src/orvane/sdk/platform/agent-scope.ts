import { sdkRest } from "../rest/rest";

/** The resources that an agent may use. `connectors_personal` is the legacy name of `connectors_required`. */
export interface AgentScope {
  readonly connectors_required?: readonly string[];
  readonly connectors_personal?: readonly string[];
  readonly [field: string]: unknown;
}

export async function setAgentScope(project: string, agent: string, scope: AgentScope): Promise<unknown> {
  const { connectors_personal: personalNames, ...rest } = scope;
  const required = normalizeNames(scope.connectors_required);
  const personal = normalizeNames(personalNames);
  if (required && personal && !haveSameNames(required, personal)) {
    throw new Error("connectors_personal must match connectors_required when both fields are present");
  }
  return sdkRest.put(`/projects/${project}/agents/${encodeURIComponent(agent)}/scope`, {
    ...rest,
    connectors_required: required ?? personal,
  });
}

function normalizeNames(names: readonly string[] | undefined): string[] | undefined {
  return names && [...new Set(names.map((name) => name.trim()).filter(Boolean))];
}

function haveSameNames(first: readonly string[], second: readonly string[]): boolean {
  return first.length === second.length && first.every((name) => second.includes(name));
}
