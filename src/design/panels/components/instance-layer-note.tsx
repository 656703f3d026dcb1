import type { DesignNode } from "@shared/design/types";
import { RotateCcw } from "lucide-react";
import { Button, Chip } from "@/ui";
import { changeLayer, goToMain } from "../../actions/components";
import { selectLayers } from "../../actions/selection";
import { resolveComponentRef } from "../../model/components/component-graph";
import { findNestedInstanceKey } from "../../model/components/copy-ids";
import { setInstanceProp } from "../../model/components/edit-instance";
import { changedNames, getOverride, propertiesInUse, resetOverride } from "../../model/components/overrides";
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

/** Lists what an instance has changed in one of its layers, with buttons to reset it. */
export function InstanceLayerNote({ board, tree, node }: LayerSectionProps) {
  const session = useDesignSession();
  const found = findNestedInstanceKey(tree, node.id);
  const ref = found?.instance.instanceOf;
  const main = useDesignDocument(({ snapshot }) => snapshot && resolveComponentRef(snapshot.artboards, ref));
  if (!found || !ref) return null;

  const { instance, key } = found;
  const properties = main ? propertiesInUse(main, instance, { id: key, name: node.name }) : [];
  const change = (update: (instance: DesignNode) => DesignNode) =>
    changeLayer(session, { board: board.id, node: instance.id }, update);
  const resetProperty = (layer: DesignNode, name: string) => (main ? setInstanceProp(main, layer, name, null) : layer);
  const changes = [
    ...changedNames(getOverride(instance, key)).map((name) => ({
      id: name,
      label: OVERRIDE_NAMES[name] ?? name,
      reset: () => change((layer) => resetOverride(layer, key, name)),
    })),
    ...properties.map((name) => ({
      id: `property:${name}`,
      label: name,
      reset: () => change((layer) => resetProperty(layer, name)),
    })),
  ];
  const resetAll = () => change((layer) => properties.reduce(resetProperty, resetOverride(layer, key)));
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
        {changes.length > 0
          ? "Changed in this instance; the rest follows the main component."
          : "It follows the main component. Changes you make here stay in this instance."}
      </Note>
      <div className="flex flex-wrap gap-1 empty:hidden">
        {changes.map(({ id, label, reset }) => (
          <span key={id} className="flex items-center rounded-sm bg-raised ps-2 text-xs">
            {label}
            <RowButton
              label={`Reset ${label}`}
              title="Back to the main's value"
              icon={RotateCcw}
              className="w-6"
              onClick={reset}
            />
          </span>
        ))}
      </div>
      <div className="flex w-full gap-2 *:flex-1 empty:hidden">
        {changes.length > 0 && <Button onClick={resetAll}>Reset changes</Button>}
        {main && <Button onClick={() => goToMain(session, ref, key)}>Go to main</Button>}
      </div>
    </section>
  );
}
