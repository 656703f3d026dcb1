/** The formats of code export, in the order of menus and lists. */
export const CODE_FORMATS = [
  { id: "html", label: "HTML", detail: "One file with inline CSS" },
  { id: "react", label: "React / Next.js", detail: "A component with inline styles" },
  { id: "tailwind", label: "React + Tailwind", detail: "A component with Tailwind classes only" },
  { id: "vue", label: "Vue", detail: "A single-file component" },
  { id: "svelte", label: "Svelte", detail: "A component with inline styles" },
  { id: "swiftui", label: "SwiftUI", detail: "An iOS and macOS view" },
  { id: "compose", label: "Android · Jetpack Compose", detail: "A Kotlin composable" },
] as const;

export type CodeFormat = (typeof CODE_FORMATS)[number]["id"];
