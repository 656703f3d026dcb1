import type { DesignNode } from "@shared/design/types";
import type { ReactNode } from "react";
import { Button } from "@/ui";
import {
  addVariantTo,
  changeLayer,
  changeVariantValue,
  componentList,
  detachLayer,
  goToMain,
  makeComponent,
  pushToMain,
  removeComponentProperty,
  renameComponentProperty,
  swapComponent,
  unmakeComponent,
} from "../../actions/components";
import {
  componentRef,
  countInstances,
  resolveComponentRef,
  wouldNestInItself,
} from "../../model/components/component-graph";
import { findNestedInstanceKey } from "../../model/components/copy-ids";
import { ownValue, variantProperties } from "../../model/components/variants";
import type { DesignSnapshot } from "../../model/document/snapshot";
import { findParent } from "../../model/layer-tree";
import { useDesignDocument, useDesignSession } from "../../session-context";
import { InlineTextInput } from "../controls/text-fields";
import { LabeledRow, Note, Section } from "../properties/section";
import type { BoardSectionProps } from "../properties/section-props";
import type { ChangeLayer } from "./component-options";
import { ComponentPropertiesEditor } from "./component-properties-editor";
import { InstanceSection } from "./instance-section";

/**
 * The controls of a component or instance. Renders nothing for a plain frame inside an instance, which cannot become a
 * main component.
 */
export function ComponentSection({ board, tree, node }: BoardSectionProps) {
  const session = useDesignSession();
  const snapshot = useDesignDocument((state) => state.snapshot);
  const isNested = findNestedInstanceKey(tree, node.id) !== undefined;
  if (!snapshot || (isNested && !node.instanceOf)) return null;

  const layer = { board: board.id, node: node.id };
  const parent = findParent(tree, node.id)?.parent;
  const change: ChangeLayer = (update, key) => changeLayer(session, layer, update, key);

  if (node.component) {
    return (
      <Section title="Component">
        <RoleBadge>◆ Main component</RoleBadge>
        <Note>{instanceCountNote(countInstances(snapshot.artboards, componentRef(board.id, node.id)))}</Note>
        <Button className="text-sm" onClick={() => unmakeComponent(session, layer)}>
          Remove component
        </Button>
        <ComponentPropertiesEditor
          main={node}
          change={change}
          onAddVariant={() => addVariantTo(session, layer)}
          onRename={(from, text) => renameComponentProperty(session, layer, from, text)}
          onRemove={(name) => removeComponentProperty(session, layer, name)}
          components={componentOptionsAt(snapshot, board.id, node)}
        />
      </Section>
    );
  }
  if (node.variant) {
    return (
      <Section title="Component">
        <VariantValues
          variant={node}
          set={parent?.component ? parent : undefined}
          onChange={(name, text) => changeVariantValue(session, layer, name, text)}
        />
      </Section>
    );
  }
  if (!node.instanceOf) {
    return (
      <Section title="Component">
        <Note>Reuse this frame anywhere in the design; change it once and every copy follows.</Note>
        <Button className="w-full text-sm" onClick={() => makeComponent(session, layer)}>
          ◆ Create component
        </Button>
      </Section>
    );
  }

  const ref = node.instanceOf;
  const main = resolveComponentRef(snapshot.artboards, ref);
  return (
    <Section title="Component">
      <RoleBadge>◇ Instance{main && ` of ${main.name}`}</RoleBadge>
      <Note>
        {main
          ? "It follows the main component. Changes you make inside it (text, colors, visibility, swaps) stay in this instance; its place and size are its own."
          : "Its main component is gone; it keeps its last copy."}
      </Note>
      <div className="flex gap-2 text-sm *:flex-1">
        {main && <Button onClick={() => goToMain(session, ref)}>Go to main</Button>}
        <Button onClick={() => detachLayer(session, layer)}>Detach</Button>
      </div>
      <InstanceSection
        instance={node}
        main={main}
        isNested={isNested}
        change={change}
        components={componentOptionsAt(snapshot, board.id, parent ?? node)}
        onSwap={(other) => swapComponent(session, layer, other)}
        onPush={() => pushToMain(session, layer)}
      />
    </Section>
  );
}

function componentOptionsAt(snapshot: DesignSnapshot, boardId: string, target: DesignNode) {
  return componentList(snapshot).map((option) => ({
    ...option,
    loops: wouldNestInItself(snapshot.artboards, boardId, target.id, option.ref),
  }));
}

function instanceCountNote(count: number): string {
  if (count === 0) return "Insert it from Components in the left panel; instances follow every change here.";
  return `${count} ${count === 1 ? "instance" : "instances"} follow every change you make here.`;
}

function RoleBadge({ children }: { readonly children: ReactNode }) {
  return (
    <p className="max-w-full self-start truncate rounded-sm bg-accent-tint px-2 py-1 font-medium text-xs">{children}</p>
  );
}

interface VariantValuesProps {
  readonly variant: DesignNode;
  readonly set: DesignNode | undefined;
  readonly onChange: (name: string, text: string) => void;
}

function VariantValues({ variant, set, onChange }: VariantValuesProps) {
  const names = set ? variantProperties(set).map(({ name }) => name) : Object.keys(variant.variant ?? {});
  return (
    <>
      <RoleBadge>◆ Variant{set && ` of ${set.name}`}</RoleBadge>
      <Note>Instances that pick these values show this variant.</Note>
      {names.map((name) => (
        <LabeledRow key={name} label={name}>
          <InlineTextInput
            label={name}
            value={ownValue(variant.variant, name) ?? ""}
            onCommit={(text) => onChange(name, text)}
          />
        </LabeledRow>
      ))}
    </>
  );
}
