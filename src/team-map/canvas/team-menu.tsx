import { BookOpenText, Ellipsis, Pencil, Trash2, UserPlus } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { useObservable } from "@/lib/observable/observable";
import { useAppStore } from "@/store";
import { IconButton, MenuItem, PopoverMenu, usePopover } from "@/ui";
import { isTeamEmpty, type TeamSection } from "../model/team-section";
import type { ObservableView } from "./use-canvas-view";

export type TeamAction = "add-bots" | "edit-instructions" | "rename" | "delete";

export interface TeamMenuProps {
  readonly section: TeamSection;
  readonly view: ObservableView;
  readonly onChoose: (action: TeamAction, section: TeamSection) => void;
}

export function TeamMenu({ section, view, onChoose }: TeamMenuProps) {
  const { trigger, popover } = usePopover();
  const label = translate("canvas.manageTeam", { name: section.name });
  return (
    <>
      <IconButton icon={<Ellipsis />} label={label} {...trigger} />
      {popover.open && (
        <OpenMenu
          popover={popover}
          label={label}
          section={section}
          view={view}
          onChoose={(action) => {
            popover.onClose();
            onChoose(action, section);
          }}
        />
      )}
    </>
  );
}

interface OpenMenuProps extends Omit<TeamMenuProps, "onChoose"> {
  readonly popover: ReturnType<typeof usePopover>["popover"];
  readonly label: string;
  readonly onChoose: (action: TeamAction) => void;
}

function OpenMenu({ section: { key, name }, view, onChoose, popover, label }: OpenMenuProps) {
  useObservable(view); // The menu is placed again when its opener moves.
  const isEmpty = useAppStore((state) => isTeamEmpty(state, key));
  return (
    <PopoverMenu {...popover} label={label} align="end" width={260}>
      <MenuItem
        compact
        icon={<UserPlus />}
        title={translate("team.moveTo", { name })}
        onClick={() => onChoose("add-bots")}
      />
      <MenuItem
        compact
        icon={<BookOpenText />}
        title={translate("team.instructions")}
        label={translate("team.instructionsEdit", { name })}
        onClick={() => onChoose("edit-instructions")}
      />
      {key !== "" && isEmpty && (
        <>
          <MenuItem
            compact
            icon={<Pencil />}
            {...itemLabels(translate("team.renameEmpty"), translate("team.renameAria", { name }))}
            onClick={() => onChoose("rename")}
          />
          <MenuItem
            compact
            danger
            icon={<Trash2 />}
            {...itemLabels(translate("team.deleteEmpty"), translate("team.deleteAria", { name }))}
            onClick={() => onChoose("delete")}
          />
        </>
      )}
    </PopoverMenu>
  );
}

/** The label begins with the visible title, by which voice control finds the item. */
function itemLabels(title: string, label: string) {
  return { title, label: `${title}: ${label}` };
}
