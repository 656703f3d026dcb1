import essentials from "./registries/essentials/registry.json";
import makers from "./registries/makers/registry.json";
import office from "./registries/office/registry.json";

/** A registry in a folder of this platform. */
export interface ShippedRegistry {
  readonly address: string;
  readonly label: string;
  readonly description: string;
  readonly license: string;
  readonly registry: unknown;
}

/** Always switched on. */
export const BUILT_IN: ShippedRegistry = {
  address: "orvane/essentials",
  label: "Essentials",
  description: "Everyday skills and a first template.",
  license: "CC0-1.0",
  registry: essentials,
};

/** Suggested to users, who can switch them on. */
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
