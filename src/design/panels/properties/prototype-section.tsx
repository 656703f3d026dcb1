import type { DesignTransition } from "@shared/design/types";
import { Play } from "lucide-react";
import { Button, SegmentedControl } from "@/ui";
import { setPageStart } from "../../actions/prototype";
import { pageOfBoard } from "../../model/pages";
import { BACK, linkedLayers, linkNodeTo, setNodeLink, startBoardOf } from "../../model/prototype/links";
import { currentPage } from "../../model/session";
import { useDesignDocument, useDesignSession, useSessionValue } from "../../session-context";
import { DropdownField } from "../controls/choice-fields";
import { Section } from "./section";
import type { BoardSectionProps } from "./section-props";

const LINK_TRANSITION_OPTIONS: readonly { value: DesignTransition; label: string; title: string }[] = [
  { value: "instant", label: "Instant", title: "Switch at once" },
  { value: "slide", label: "Slide", title: "Slide in from the side" },
  { value: "dissolve", label: "Dissolve", title: "Fade into the next board" },
];

export function BoardPrototypeSection({ board, tree }: BoardSectionProps) {
  const session = useDesignSession();
  const page = useSessionValue(currentPage);
  const isStart = page && startBoardOf(page)?.id === board.id;
  return (
    <Section title="Prototype">
      {isStart ? (
        <span className="flex h-6 items-center gap-1.5 self-start rounded-sm bg-accent-tint px-2 font-medium text-sm">
          <Play className="size-3 text-accent-text" />
          Start board
        </span>
      ) : (
        <Button className="w-full text-sm" onClick={() => setPageStart(session, board.id)}>
          Start here
        </Button>
      )}
      <p className="text-ink-secondary text-xs">
        {isStart ? "Present opens on this board." : "Make Present open on this board."}{" "}
        {linkCountText(linkedLayers(tree).length)}
      </p>
    </Section>
  );
}

function linkCountText(count: number): string {
  if (count === 0) return "Select a layer to link it to another board.";
  return count === 1 ? "1 layer links from here." : `${count} layers link from here.`;
}

export function PrototypeSection({ board, node: { link }, onNode }: BoardSectionProps) {
  const boards = useSessionValue(currentPage)?.artboards ?? [];
  // Include the layer's own board if it is the current target, which is possible for a pasted layer.
  const targets = boards.filter(({ id }) => id !== board.id || id === link?.to);
  const isGone = link !== undefined && link.to !== BACK && !boards.some(({ id }) => id === link.to);
  const linkedPage = useDesignDocument(({ snapshot }) => snapshot && link && pageOfBoard(snapshot.manifest, link.to));
  const options = [
    { value: "", label: "Nothing" },
    { value: BACK, label: "Back" },
    ...targets.map(({ id, name }) => ({ value: id, label: `Go to ${name}` })),
    ...(isGone ? [{ value: link.to, label: linkedPage ? "A board on another page" : "A board that is gone" }] : []),
  ];

  function noteText(): string {
    if (isGone && linkedPage)
      return `The board is on ${linkedPage.name}. Present stays on one page, so pick another one.`;
    if (isGone) return "The board this went to was deleted. Pick another one.";
    if (link) return "Click it in Present to go there.";
    return targets.length > 0
      ? "Pick a board for a click on this layer to open in Present."
      : "Add another artboard to link this layer to it.";
  }

  return (
    <Section title="Prototype">
      <div className="flex items-center gap-2 text-sm">
        <span className="flex-none text-ink-secondary">On click</span>
        <DropdownField
          label="On click"
          value={link?.to ?? ""}
          options={options}
          onChange={(to) => onNode((layer) => (to ? linkNodeTo(layer, to) : setNodeLink(layer, undefined)))}
        />
      </div>
      {link && (
        <SegmentedControl
          label="Transition"
          variant="dense"
          options={LINK_TRANSITION_OPTIONS}
          value={link.transition}
          onChange={(transition) => onNode((layer) => setNodeLink(layer, { to: link.to, transition }))}
        />
      )}
      <p className={`text-xs ${isGone ? "text-danger" : "text-ink-secondary"}`}>{noteText()}</p>
    </Section>
  );
}
