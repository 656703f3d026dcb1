import type { Project } from "./project-records";

export type FeatureKey = "live_mockups" | "warm_sessions" | "agent_rooms";

interface Feature {
  readonly key: FeatureKey;
  readonly name: string;
  readonly description: string;
  readonly stability: "experimental" | "beta" | "stable";
  readonly isOnByDefault: boolean;
}

/** The features that a project's owner can switch on and off. */
const FEATURES: readonly Feature[] = [
  {
    key: "live_mockups",
    name: "Live pages",
    description: "The bot can show working pages in the conversation.",
    stability: "beta",
    isOnByDefault: true,
  },
  {
    key: "warm_sessions",
    name: "Quick starts",
    description: "A computer is kept ready, so that a new thread begins at once.",
    stability: "stable",
    isOnByDefault: true,
  },
  {
    key: "agent_rooms",
    name: "Rooms",
    description: "The bot can sit in rooms that several people and bots share.",
    stability: "experimental",
    isOnByDefault: false,
  },
];

export function isFeatureKey(text: string): text is FeatureKey {
  return FEATURES.some(({ key }) => key === text);
}

export function hasFeature({ features }: Project, wanted: FeatureKey): boolean {
  return features[wanted] ?? FEATURES.some(({ key, isOnByDefault }) => key === wanted && isOnByDefault);
}

/** The feature fields of a project's API representation: all flags, and the list shown in the settings. */
export function describeFeatures(project: Project): object {
  return {
    experimental: {
      ...Object.fromEntries(FEATURES.map(({ key }) => [key, hasFeature(project, key)])),
      boat_sandbox: false,
    },
    experimental_features: FEATURES.map(({ key, name, description, stability }) => ({
      key,
      name,
      description,
      stability,
      enabled: hasFeature(project, key),
      overridden: key in project.features,
      available: true,
    })),
  };
}
