import { hexColor } from "@shared/design/shader";
import { useMemo } from "react";
import { Button } from "@/ui";
import { setPageBackground } from "../../actions/boards";
import { copyText } from "../../actions/clipboard";
import { revealFolder, showHint } from "../../actions/editor";
import { MOD_LABEL } from "../../chrome/keyboard";
import { currentPage } from "../../model/session";
import { useDesignSession, useSessionValue } from "../../session-context";
import { useDesignAppearance } from "../../settings/use-design-appearance";
import { ColorPickerPopover, type ColorPreset } from "../controls/color-picker-popover";
import { Section } from "./section";

const CANVAS_COLOR_PRESETS: readonly ColorPreset[] = [
  { label: "Default (follows the theme)", value: null },
  { label: "Black", value: "#000000" },
  { label: "Night", value: "#0e0e11" },
  { label: "Charcoal", value: "#1c1c21" },
  { label: "Graphite", value: "#2c2d33" },
  { label: "Slate", value: "#3d4250" },
  { label: "Stone", value: "#6f6262" },
  { label: "Mist", value: "#d9dbe0" },
  { label: "Paper", value: "#f3efe6" },
  { label: "Cloud", value: "#f5f5f7" },
  { label: "White", value: "#ffffff" },
];

const HELP = [
  "Click any element to select it",
  "click selected text to edit it",
  "Esc selects the parent",
  "V select",
  "H hand or Space",
  "F frame",
  "R rectangle",
  "T text",
  "⇧A wrap in flex",
  `${MOD_LABEL}A select all`,
  "Tab next layer",
  "⇧Enter parent",
  "click an artboard's name to select it",
  "double-click text to edit",
  "⇧1 fit",
  "⇧2 zoom to selection",
  `${MOD_LABEL}D duplicate`,
  "[ ] order",
].join(" · ");

/** The properties panel's content while nothing is selected. */
export function EmptySelection() {
  return (
    <>
      <PageSection />
      <FolderSection />
      <p className="p-3 text-ink-secondary text-xs leading-relaxed">{HELP}</p>
    </>
  );
}

function PageSection() {
  const session = useDesignSession();
  const background = useSessionValue((current) => currentPage(current)?.background);
  const { skin, light } = useDesignAppearance();
  // biome-ignore lint/correctness/useExhaustiveDependencies: without a skin of its own, design mode follows the app's
  const fallback = useMemo(() => insetColorOf(skin), [skin, light]);
  return (
    <Section title="Page">
      <ColorPickerPopover
        label="Canvas"
        value={background}
        fallback={fallback}
        presets={CANVAS_COLOR_PRESETS}
        onChange={(color) => setPageBackground(session, color)}
      />
    </Section>
  );
}

function FolderSection() {
  const session = useDesignSession();

  async function copyPath() {
    if (await copyText(session, session.folder)) showHint(session, "Folder path copied");
  }

  return (
    <Section title="Design">
      <p className="text-ink-secondary text-sm">
        Select an artboard or layer to edit it, or prompt the agent below. The design is plain files in this folder's{" "}
        <code className="font-mono text-ink">design</code> folder, so any agent can work on it and you see the change
        live.
      </p>
      <div className="flex flex-wrap gap-2 text-sm">
        <Button onClick={copyPath}>Copy folder path</Button>
        <Button onClick={() => revealFolder(session)}>Show in folder</Button>
      </div>
    </Section>
  );
}

/** Returns the default colour of the canvas in a skin, or in the app's skin if none is given. */
function insetColorOf(skin: string | null): string | undefined {
  const probe = document.body.appendChild(document.createElement("div"));
  if (skin) probe.dataset.skin = skin;
  const color = getComputedStyle(probe).getPropertyValue("--color-inset");
  probe.remove();
  return hexColor(color);
}
