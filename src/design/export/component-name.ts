import { firstFreeName } from "../model/tokens/style-names";
import type { CodeFormat } from "./code-formats";

/** Components that a framework has built in. */
const BUILT_IN = new Set(["Component", "KeepAlive", "Suspense", "Teleport", "Transition", "TransitionGroup"]);

/** An identifier in PascalCase: "my card" gives "MyCard". */
export function componentName(name: string): string {
  const words = name.match(/[a-z0-9]+/gi) ?? ["Design"];
  const pascalCase = words.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join("");
  return /^\d/.test(pascalCase) ? `Design${pascalCase}` : pascalCase;
}

/** The name of a component that the exported one calls. SwiftUI calls it a view. */
export function newComponentName(format: CodeFormat, name: string, isTaken: (name: string) => boolean): string {
  const base = componentName(name);
  const suffix = format === "swiftui" ? "View" : "";
  const stem = suffix && base.endsWith(suffix) ? base.slice(0, -suffix.length) : base;
  const isUsed = (candidate: string) => BUILT_IN.has(candidate + suffix) || isTaken(candidate + suffix);
  return firstFreeName(stem, isUsed, "") + suffix;
}
