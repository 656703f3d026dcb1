import { Monitor, Moon, SquareCode, Sun } from "lucide-react";
import { ToolbarButton } from "../chrome/header-bar";
import { saveDesignDefaults } from "./design-defaults";
import { useDesignAppearance } from "./use-design-appearance";

const DESIGN_ONLY = "Design only; the rest of the app stays as it is.";
const APPEARANCE_OPTIONS = [
  {
    id: "orvane",
    label: "Match Orvane",
    detail: "Light or dark as the rest of the app (Settings › Appearance).",
    icon: <Monitor />,
    halves: ["light", "dark"],
  },
  {
    id: "code",
    label: "Match Code",
    detail: "Light or dark as Orvane Code's theme.",
    icon: <SquareCode />,
    halves: ["light", "dark"],
  },
  { id: "light", label: "Light", detail: DESIGN_ONLY, icon: <Sun />, halves: ["light"] },
  { id: "dark", label: "Dark", detail: DESIGN_ONLY, icon: <Moon />, halves: ["dark"] },
] as const;

const SWATCH_COLORS = {
  light: { background: "#f3f3f5", bar: "#e2e2e7", panel: "#ffffff" },
  dark: { background: "#0e0e11", bar: "#1c1c21", panel: "#2c2d33" },
} as const;

/** A button that switches only design mode between light and dark. */
export function AppearanceToggle() {
  const { light } = useDesignAppearance();
  return (
    <ToolbarButton
      label={light ? "Dark (Design only)" : "Light (Design only)"}
      icon={light ? <Moon /> : <Sun />}
      onClick={() => saveDesignDefaults({ appearance: light ? "dark" : "light" })}
    />
  );
}

export function AppearanceSettings() {
  const { appearance } = useDesignAppearance();
  return (
    <>
      <p className="text-ink-secondary">How Design looks. The sun and moon in the top bar switch Light and Dark too.</p>
      <div className="mt-4 grid gap-3 sm:grid-cols-2">
        {APPEARANCE_OPTIONS.map(({ id, label, detail, icon, halves }) => (
          <button
            key={id}
            type="button"
            aria-pressed={appearance === id}
            className="flex flex-col rounded-lg border p-2 text-start transition-colors hover:bg-raised aria-pressed:border-accent aria-pressed:inset-ring aria-pressed:inset-ring-accent"
            onClick={() => saveDesignDefaults({ appearance: id })}
          >
            <span aria-hidden="true" className="flex h-14 w-full overflow-hidden rounded-md ring ring-ink/14">
              {halves.map((half) => (
                <SwatchHalf key={half} {...SWATCH_COLORS[half]} />
              ))}
            </span>
            <span className="mt-2 flex items-center gap-1.5 px-1 font-medium">
              {icon}
              {label}
            </span>
            <span className="px-1 pb-1 text-ink-secondary text-sm">{detail}</span>
          </button>
        ))}
      </div>
    </>
  );
}

function SwatchHalf({ background, bar, panel }: (typeof SWATCH_COLORS)["light" | "dark"]) {
  return (
    <span className="flex flex-1" style={{ background }}>
      <span className="w-1/5" style={{ background: bar }} />
      <span className="m-2 flex-1 rounded-sm" style={{ background: panel }} />
    </span>
  );
}
