import { Search } from "lucide-react";
import { useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { foldText } from "@/lib/text/fold-text";
import { useDesignSession } from "../../session-context";
import { ComponentsList } from "../components/components-list";
import { IconToggle } from "../controls/choice-fields";
import { FIELD_BOX, FieldInput } from "../controls/field-box";
import { LayersTree } from "./layers-tree";
import { ListHeading } from "./list-heading";
import { PagesList } from "./pages-list";

const FIND_LABEL = "Find a layer";

/**
 * The Design tab, with the design's components and pages, and the layers of the current page. In a low window the
 * first two lists shrink to one row, and below that the whole tab scrolls, so that the layers always have room.
 */
export function PagesAndLayers() {
  return (
    <div className="flex min-h-0 flex-1 flex-col overflow-y-auto">
      <ComponentsList />
      <PagesList />
      <Layers />
    </div>
  );
}

function Layers() {
  const { editor } = useDesignSession();
  const [search, setSearch] = useState<string | null>(null);
  const isSearching = search !== null;
  return (
    <div className="flex flex-[1_0_13rem] flex-col" onPointerLeave={() => editor.set({ hover: null })}>
      <ListHeading title="Layers">
        <IconToggle
          label={FIND_LABEL}
          icon={<Search />}
          active={isSearching}
          onClick={() => setSearch(isSearching ? null : "")}
        />
      </ListHeading>
      {isSearching && (
        <div className={`${FIELD_BOX} mx-2 mb-2 flex-none`}>
          <FieldInput
            autoFocus
            aria-label={FIND_LABEL}
            placeholder={FIND_LABEL}
            value={search}
            onChange={(event) => setSearch(event.target.value)}
            onKeyDown={(event) => {
              if (event.key !== "Escape" || isImeComposing(event.nativeEvent)) return;
              event.stopPropagation(); // Otherwise the canvas would also select the parent layer.
              setSearch(null);
            }}
          />
        </div>
      )}
      <LayersTree query={foldText(search?.trim() ?? "")} />
    </div>
  );
}
