import type { ComponentType } from "react";
import { SegmentedControl } from "@/ui";
import { useDesignSession, useEditorState } from "../../session-context";
import { ThemeTokensPanel } from "../tokens/theme-tokens-panel";
import { DesignSwitcherMenu } from "./design-switcher-menu";
import { PagesAndLayers } from "./pages-and-layers";

interface LeftTab {
  readonly value: string;
  readonly label: string;
  readonly Content: ComponentType;
}

const LEFT_TABS: readonly LeftTab[] = [
  { value: "design", label: "Design", Content: PagesAndLayers },
  { value: "theme", label: "Theme", Content: ThemeTokensPanel },
];

export function LeftPanel({ onSwitchDesign }: { readonly onSwitchDesign: () => void }) {
  const { editor } = useDesignSession();
  const tab = useEditorState((state) => state.leftTab);
  const Content = LEFT_TABS.find(({ value }) => value === tab)?.Content;
  return (
    // With CSS containment, the browser does not paint the panel again when the canvas changes.
    <aside aria-label="Pages and layers" className="flex w-60 flex-none flex-col border-r bg-panel contain-strict">
      <div className="border-b p-2">
        <SegmentedControl
          label="Panel"
          role="tablist"
          variant="dense"
          options={LEFT_TABS}
          value={tab}
          onChange={(leftTab) => editor.set({ leftTab })}
        />
      </div>
      {Content && <Content />}
      <DesignSwitcherMenu onSwitchDesign={onSwitchDesign} />
    </aside>
  );
}
