/* A variant is a child frame of a main component. It has a value for each variant property. */
import type { DesignNode, DesignProps } from "@shared/design/types";

export interface VariantProperty {
  readonly name: string;
  readonly options: readonly string[];
}

/**
 * Returns an own member of a record. Users choose the names of properties, so a name such as "constructor" must not
 * return an inherited member.
 */
export function ownValue<Value>(record: Readonly<Record<string, Value>> | undefined, name: string): Value | undefined {
  return record && Object.hasOwn(record, name) ? record[name] : undefined;
}

export function variantsOf(main: DesignNode): DesignNode[] {
  return main.children?.filter(({ variant }) => variant) ?? [];
}

export function isComponentSet(node: DesignNode): boolean {
  return node.component === true && variantsOf(node).length > 0;
}

/** Returns the variant properties with their values, both in the order in which they first appear. */
export function variantProperties(main: DesignNode): VariantProperty[] {
  const optionsByName = new Map<string, Set<string>>();
  for (const [name, value] of variantsOf(main).flatMap(({ variant = {} }) => Object.entries(variant))) {
    optionsByName.set(name, (optionsByName.get(name) ?? new Set<string>()).add(value));
  }
  return [...optionsByName].map(([name, options]) => ({ name, options: [...options] }));
}

/**
 * Returns the names of all properties. Variant properties and other properties must not have equal names, because both
 * are keys of an instance's props.
 */
export function propertyNames(main: DesignNode): string[] {
  return [...variantProperties(main), ...(main.properties ?? [])].map(({ name }) => name);
}

export function variantValue(variant: DesignNode | undefined, { name, options }: VariantProperty): string {
  return ownValue(variant?.variant, name) ?? options[0] ?? "";
}

/**
 * Returns the variant that matches the most props, the first one if several do; the main component itself if it has no
 * variants.
 */
export function chosenVariant(main: DesignNode, props?: DesignProps): DesignNode {
  const variants = variantsOf(main);
  const wanted = variantProperties(main).map((property) => {
    const picked = property.options.find((option) => option === ownValue(props, property.name));
    return { name: property.name, value: picked ?? variantValue(variants[0], property) };
  });
  const scores = variants.map(
    ({ variant }) => wanted.filter(({ name, value }) => ownValue(variant, name) === value).length,
  );
  return variants[scores.indexOf(Math.max(...scores))] ?? main;
}
