/** The app's theme as CSS variables for framed pages, such as `var(--card)`. */
export interface ShowTheme {
  readonly appearance: "dark" | "light";
  readonly variables: Readonly<Record<string, string>>;
}

interface ThemeVariable {
  /** The app's CSS properties to read. The first with a value wins; `dark` and `light` are the fallbacks. */
  readonly from: readonly string[];
  readonly dark: string;
  readonly light: string;
}

const HTML_SHOW_THEME_VARIABLES: Readonly<Record<string, ThemeVariable>> = {
  "--background": { from: ["--color-app"], dark: "#090909", light: "#ffffff" },
  "--foreground": { from: ["--color-ink"], dark: "#ffffff", light: "#000000" },
  "--muted": { from: ["--color-inset"], dark: "#1f1f1f", light: "#f0f0f0" },
  "--muted-foreground": { from: ["--color-ink-secondary"], dark: "#999999", light: "#6b6b6b" },
  "--card": { from: ["--color-card"], dark: "#141414", light: "#f7f7f7" },
  "--card-foreground": { from: ["--color-ink"], dark: "#ffffff", light: "#000000" },
  "--border": { from: ["--color-hairline"], dark: "#2a2a2a", light: "#e3e3e3" },
  "--input": { from: ["--color-control", "--color-hairline"], dark: "#2a2a2a", light: "#e3e3e3" },
  "--ring": { from: ["--color-focus", "--color-accent"], dark: "#60a5fa", light: "#3b82f6" },
  "--primary": { from: ["--color-accent"], dark: "#ffffff", light: "#000000" },
  "--primary-foreground": { from: ["--color-accent-ink"], dark: "#090909", light: "#ffffff" },
  "--accent": { from: ["--color-accent"], dark: "#e8407f", light: "#e8407f" },
  "--accent-foreground": { from: ["--color-accent-ink"], dark: "#ffffff", light: "#ffffff" },
  "--destructive": { from: ["--color-danger"], dark: "#ff5667", light: "#d92d20" },
  "--destructive-foreground": { from: ["--color-danger-ink"], dark: "#ffffff", light: "#ffffff" },
  "--warning": { from: ["--color-warning"], dark: "#ff9800", light: "#b45309" },
  "--success": { from: ["--color-success"], dark: "#38d591", light: "#047857" },
  "--info": { from: ["--color-accent-text"], dark: "#60a5fa", light: "#1d4ed8" },
  "--chart-1": { from: ["--color-accent"], dark: "#e8407f", light: "#e8407f" },
  "--chart-2": { from: [], dark: "#2dd4bf", light: "#0d9488" },
  "--chart-3": { from: [], dark: "#fbbf24", light: "#d97706" },
  "--chart-4": { from: [], dark: "#c084fc", light: "#9333ea" },
  "--chart-5": { from: [], dark: "#60a5fa", light: "#2563eb" },
  "--chart-6": { from: [], dark: "#a3e635", light: "#65a30d" },
  "--radius": { from: [], ...sameInBothThemes("0.625rem") },
  "--font-sans": {
    from: ["--font-sans"],
    ...sameInBothThemes('-apple-system, BlinkMacSystemFont, "Segoe UI", system-ui, sans-serif'),
  },
  "--font-mono": {
    from: [],
    ...sameInBothThemes('"SF Mono", "SFMono-Regular", Menlo, Consolas, "Liberation Mono", monospace'),
  },
};

export function themeFromCss(readProperty: (name: string) => string, appearance: ShowTheme["appearance"]): ShowTheme {
  const variables = Object.entries(HTML_SHOW_THEME_VARIABLES).map(([name, variable]) => {
    const own = variable.from.map((property) => readProperty(property).trim()).find(Boolean);
    return [name, own ?? variable[appearance]] as const;
  });
  return { appearance, variables: Object.fromEntries(variables) };
}

/** This function is serialised into framed pages, so it must not reference anything outside itself. */
export function themeCss({ appearance, variables }: ShowTheme): string {
  const values = Object.entries(variables)
    .filter(([name, value]) => /^--[a-z\d-]+$/.test(name) && typeof value === "string")
    .map(([name, value]) => `${name}:${value.replace(/[;{}<>]/g, "")};`);
  return `:root{color-scheme:${appearance === "light" ? "light" : "dark"};${values.join("")}}`;
}

function sameInBothThemes(value: string): Pick<ThemeVariable, "dark" | "light"> {
  return { dark: value, light: value };
}
