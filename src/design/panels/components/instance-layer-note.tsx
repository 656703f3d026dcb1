import { RotateCcw } from "lucide-react";
import { Button, Chip } from "@/ui";
import { changeLayer, goToMain } from "../../actions/components";
import { selectLayers } from "../../actions/selection";
import { resolveComponentRef } from "../../model/components/component-graph";
import { findNestedInstanceKey } from "../../model/components/copy-ids";
import { changedNames, getOverride, resetOverride } from "../../model/components/overrides";
import { useDesignDocument, useDesignSession } from "../../session-context";
import { RowButton } from "../left/row-controls";
import { Note } from "../properties/section";
import type { LayerSectionProps } from "../properties/section-props";

/** The names of overridden fields for display. Style properties are shown under their own names. */
const OVERRIDE_NAMES: Readonly<Record<string, string>> = {
  text: "Text",
  hidden: "Visibility",
  src: "Image",
  swap: "Component",
  props: "Properties",
  detach: "Detached",
  detached: "Detached",
};

/** Lists the overrides of a layer inside an instance, with buttons to reset them. */
export function InstanceLayerNote({ board, tree, node }: LayerSectionProps) {
  const session = useDesignSession();
  const found = findNestedInstanceKey(tree, node.id);
  const ref = found?.instance.instanceOf;
  const main = useDesignDocument(({ snapshot }) => snapshot && resolveComponentRef(snapshot.artboards, ref));
  if (!found || !ref) return null;

  const { instance, key } = found;
  const changed = changedNames(getOverride(instance, key));
  const resetOverrides = (name?: string) =>
    changeLayer(session, { board: board.id, node: instance.id }, (layer) => resetOverride(layer, key, name));
  return (
    <section aria-label="In an instance" className="flex flex-col items-start gap-2 border-b p-3 text-sm">
      <Chip
        outlined
        title="Select the instance"
        onClick={() => selectLayers(session, instance === tree ? [] : [instance.id])}
      >
        <span className="truncate">◇ In {instance.name}</span>
      </Chip>
      <Note>
        {changed.length > 0
          ? "Changed in this instance; the rest follows the main component."
          : "It follows the main component. Changes you make here stay in this instance."}
      </Note>
      <div className="flex flex-wrap gap-1 empty:hidden">
        {changed.map((name) => (
          <span key={name} className="flex items-center rounded-sm bg-raised ps-2 text-xs">
            {OVERRIDE_NAMES[name] ?? name}
            <RowButton
              label={`Reset ${OVERRIDE_NAMES[name] ?? name}`}
              title="Back to the main's value"
              icon={RotateCcw}
              className="w-6"
              onClick={() => resetOverrides(name)}
            />
          </span>
        ))}
      </div>
      <div className="flex w-full gap-2 *:flex-1 empty:hidden">
        {changed.length > 0 && <Button onClick={() => resetOverrides()}>Reset changes</Button>}
        {main && <Button onClick={() => goToMain(session, ref, key)}>Go to main</Button>}
      </div>
    </section>
  );
}
