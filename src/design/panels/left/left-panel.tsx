import type { ComponentType } from "react";
import { useEditorState } from "../../session-context";
import { PagesAndLayers } from "./pages-and-layers";

interface LeftTab {
  readonly value: string;
  readonly label: string;
  readonly Content: ComponentType;
}

const LEFT_TABS: readonly LeftTab[] = [{ value: "design", label: "Design", Content: PagesAndLayers }];

export function LeftPanel() {
  const tab = useEditorState((state) => state.leftTab);
  const Content = LEFT_TABS.find(({ value }) => value === tab)?.Content;
  return (
    <aside aria-label="Pages and layers" className="flex w-60 flex-none flex-col border-r bg-panel">
      {Content && <Content />}
    </aside>
  );
}
