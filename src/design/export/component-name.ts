import { firstFreeName } from "../model/tokens/style-names";
import type { CodeFormat } from "./code-formats";

/** Names that already have a meaning in the exported code. */
const BUILT_IN: Readonly<Partial<Record<CodeFormat, ReadonlySet<string>>>> = {
  vue: new Set(["Component", "KeepAlive", "Suspense", "Teleport", "Transition", "TransitionGroup"]),
  swiftui: new Set([
    ...["AngularGradient", "AnyView", "AsyncImage", "Color", "Image", "LazyVGrid", "LinearGradient", "Path", "String"],
    ...["RadialGradient", "Spacer", "Text", "URL", "View"],
  ]),
  compose: new Set([
    ...["Alignment", "Arrangement", "AsyncImage", "Box", "Brush", "Canvas", "Color", "Column", "FlowRow", "Modifier"],
    ...["Offset", "Path", "Row", "Spacer", "String", "Stroke", "Text"],
  ]),
};

/** Converts a name to an identifier in PascalCase: "my card" becomes "MyCard". */
export function componentName(format: CodeFormat, name: string): string {
  return unusedName(format, pascalCase(name), "", () => false);
}

/** Returns the name for a component that the exported one uses. In SwiftUI, it ends with "View". */
export function calledComponentName(format: CodeFormat, name: string, isTaken: (name: string) => boolean): string {
  const suffix = format === "swiftui" ? "View" : "";
  const stem = pascalCase(name.replace(/view$/i, suffix ? "" : "$&"));
  return unusedName(format, stem, suffix, isTaken);
}

function unusedName(format: CodeFormat, stem: string, suffix: string, isTaken: (name: string) => boolean): string {
  const isUsed = (name: string) => BUILT_IN[format]?.has(name) || isTaken(name);
  return firstFreeName(stem, (candidate) => isUsed(candidate + suffix), "") + suffix;
}

function pascalCase(name: string): string {
  const words = name.match(/[a-z0-9]+/gi) ?? ["Design"];
  const joined = words.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join("");
  return /^\d/.test(joined) ? `Design${joined}` : joined;
}
