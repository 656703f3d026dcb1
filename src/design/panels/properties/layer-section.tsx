import { Copy, Trash2 } from "lucide-react";
import { Button } from "@/ui";
import { duplicateSelection, wrapSelection } from "../../actions/arrange-layers";
import { deleteSelection, renameLayer } from "../../actions/edit-layers";
import { alignLayer } from "../../actions/layout";
import { MOD_LABEL } from "../../chrome/keyboard";
import { optionLabel } from "../../model/css-values";
import { useDesignSession } from "../../session-context";
import { IconToggle } from "../controls/choice-fields";
import { LabeledTextField } from "../controls/text-fields";
import { AlignButtons } from "./layout/align-buttons";
import { Section } from "./section";
import type { LayerSectionProps, MultiSectionProps } from "./section-props";

export function LayerSection({ board, node }: LayerSectionProps) {
  const session = useDesignSession();
  const tagSuffix = node.tag && node.tag !== "div" ? ` · ${node.tag}` : "";
  return (
    <Section title={optionLabel(node.type) + tagSuffix} action={<SelectionActions />}>
      <LabeledTextField
        label="Name"
        value={node.name}
        onCommit={(text) => renameLayer(session, board.id, node.id, text)}
      />
      <AlignButtons onAlign={(choice) => alignLayer(session, board.id, node.id, choice)} />
    </Section>
  );
}

export function MultiSelectionSection({ nodes }: MultiSectionProps) {
  return (
    <Section title={`${nodes.length} layers`} action={<SelectionActions />}>
      <p className="text-ink-secondary text-sm">Changes here go to every selected layer.</p>
      <WrapInFlexButton />
    </Section>
  );
}

export function WrapInFlexButton() {
  const session = useDesignSession();
  return (
    <Button className="w-full text-sm" onClick={() => wrapSelection(session)}>
      Wrap in flex <span className="font-normal text-ink-secondary">⇧A</span>
    </Button>
  );
}

function SelectionActions() {
  const session = useDesignSession();
  return (
    <>
      <IconToggle label={`Duplicate (${MOD_LABEL}D)`} icon={<Copy />} onClick={() => duplicateSelection(session)} />
      <IconToggle label="Delete" icon={<Trash2 />} onClick={() => deleteSelection(session)} />
    </>
  );
}
