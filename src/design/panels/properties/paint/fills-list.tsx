import { Eye, EyeOff, Minus, Plus } from "lucide-react";
import { Fragment, useState } from "react";
import { classNames } from "@/ui/class-names";
import { newGestureKey } from "../../../model/document/commit-keys";
import { MIXED } from "../../../model/mixed-style";
import { moveItem } from "../../../model/move-item";
import { type FillLayer, fillKindLabel, fillSwatchCss, fillsOf, fillsToCss } from "../../../model/paint/fills";
import { IconToggle } from "../../controls/choice-fields";
import { ResolvedSwatch } from "../../tokens/resolved-swatch";
import { Section } from "../section";
import type { StyleSectionProps } from "../section-props";
import { FillEditor } from "./fill-editor";
import { RowActions } from "./row-actions";

/** Shown while the layer has no fill, so that the user can type a colour at once. */
const BLANK_FILL: FillLayer = { kind: "solid", color: "" };

export function FillsList({ node, onStyle }: StyleSectionProps) {
  const fills = fillsOf(node.style);
  const [chosenIndex, setChosenIndex] = useState(0);
  const openIndex = Math.max(0, Math.min(chosenIndex, fills.length - 1));

  function writeFills(next: readonly FillLayer[], key = newGestureKey("fill")) {
    const known = next.filter((fill) => fill.kind !== "solid" || fill.color !== MIXED);
    onStyle(fillsToCss(known, node.style), key);
  }
  const replaceFill = (index: number, fill: FillLayer | null, key?: string) =>
    writeFills(fills.toSpliced(index, 1, ...(fill ? [fill] : [])), key);

  function addFill() {
    writeFills([{ kind: "solid", color: fills.length === 0 ? "#ffffff" : "rgba(0, 0, 0, 0.2)" }, ...fills]);
    setChosenIndex(0);
  }

  function moveFill(from: number, to: number) {
    writeFills(moveItem(fills, from, to));
    setChosenIndex(to);
  }

  const actions = (
    <>
      {fills.length === 1 && <IconToggle label="Remove fill" icon={<Minus />} onClick={() => writeFills([])} />}
      <IconToggle label="Add a fill" icon={<Plus />} onClick={addFill} />
    </>
  );
  // A hidden fill always needs a row, even if it is the only one. Otherwise the user could not show it again.
  const hasRows = fills.length > 1 || fills[0]?.hidden;

  return (
    <Section title="Fill" action={actions}>
      {[...(fills.length > 0 ? fills : [BLANK_FILL]).entries()].map(([index, fill]) => (
        <Fragment key={index}>
          {hasRows && (
            <div
              className={classNames(
                "flex h-control rounded-sm pe-0.5 transition-colors hover:bg-raised",
                index === openIndex && "bg-raised font-medium",
              )}
            >
              <FillSummary fill={fill} isOpen={index === openIndex} onOpen={() => setChosenIndex(index)} />
              <RowActions
                what="fill"
                index={index}
                count={fills.length}
                onMove={(to) => moveFill(index, to)}
                onRemove={() => replaceFill(index, null)}
              >
                <IconToggle
                  label={fill.hidden ? "Show fill" : "Hide fill"}
                  icon={fill.hidden ? <EyeOff /> : <Eye />}
                  onClick={() => replaceFill(index, { ...fill, hidden: !fill.hidden })}
                />
              </RowActions>
            </div>
          )}
          {index === openIndex && (
            <FillEditor
              fill={fill}
              id={`${node.id}:${index}`}
              index={index}
              onChange={(next, key) => replaceFill(index, next, key)}
            />
          )}
        </Fragment>
      ))}
    </Section>
  );
}

interface FillSummaryProps {
  readonly fill: FillLayer;
  readonly isOpen: boolean;
  readonly onOpen: () => void;
}

function FillSummary({ fill, isOpen, onOpen }: FillSummaryProps) {
  return (
    <button
      type="button"
      aria-expanded={isOpen}
      className="flex min-w-0 flex-1 items-center gap-1.5 rounded-sm ps-2 text-sm"
      onClick={onOpen}
    >
      <ResolvedSwatch color={fillSwatchCss(fill)} className={classNames("size-4", fill.hidden && "opacity-45")} />
      <span className={classNames("truncate", fill.hidden && "text-ink-secondary")}>{fillKindLabel(fill)}</span>
    </button>
  );
}
