import essentials from "./registries/essentials/registry.json";
import makers from "./registries/makers/registry.json";
import office from "./registries/office/registry.json";

/** A registry that is shipped with the platform, in a folder of this package. */
export interface ShippedRegistry {
  readonly address: string;
  readonly label: string;
  readonly description: string;
  readonly license: string;
  readonly registry: unknown;
}

/** The registry that is always enabled. */
export const BUILT_IN: ShippedRegistry = {
  address: "orvane/essentials",
  label: "Essentials",
  description: "Everyday skills and a first template.",
  license: "CC0-1.0",
  registry: essentials,
};

/** Registries that are suggested to users, who can enable them. */
export const FEATURED: readonly ShippedRegistry[] = [
  {
    address: "orvane/office",
    label: "Office",
    description: "Agendas, invoices and project updates, and a project assistant that keeps them in order.",
    license: "CC0-1.0",
    registry: office,
  },
  {
    address: "orvane/makers",
    label: "Makers",
    description: "Pages to publish, release notes and bug reports, for people who build small things.",
    license: "CC0-1.0",
    registry: makers,
  },
];
