import { Folder, FolderMinus } from "lucide-react";
import { type FormEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useAppStore } from "@/store";
import { TEAM_NAME_LENGTH } from "@/store/team-requests";
import { Button, FloatingMenu, MenuItem, type MenuPoint, MenuSection, MenuSeparator, TextField } from "@/ui";

export interface SectionPickerProps {
  readonly at: MenuPoint;
  /** The current team of the bot or group chat; empty for none. */
  readonly current: string;
  /** Called with the chosen team, or with null to remove the bot or group chat from its team. */
  readonly onAssign: (team: string | null) => void;
  readonly onClose: () => void;
}

/** Moves a bot or group chat to an existing team, or to a new one typed into the menu. */
export function SectionPicker({ at, current, onAssign, onClose }: SectionPickerProps) {
  const teams = useAppStore(({ sections, bots, groups }) => [
    ...new Set([
      ...sections,
      ...[...bots.filter(({ hidden }) => !hidden), ...groups].flatMap(({ section }) => section || []),
    ]),
  ]);
  const [typed, setTyped] = useState("");

  const assignTeam = (team: string | null) => {
    onClose();
    if (team !== (current || null)) onAssign(team);
  };
  function assignTypedTeam(event: FormEvent) {
    event.preventDefault();
    if (typed.trim()) assignTeam(typed.trim());
  }
  return (
    <FloatingMenu
      at={at}
      data-section-picker
      role="dialog" // A menu may not contain a text field.
      label={translate("sidebar.section.moveToContext")}
      width={248}
      onClose={onClose}
    >
      <div role="menu" aria-label={translate("sidebar.section.moveToContext")} className="max-h-64 overflow-y-auto">
        <MenuSection title={translate("sidebar.section.moveToContext")}>
          {teams.map((team) => (
            <MenuItem
              key={team}
              compact
              role="menuitemradio"
              icon={<Folder />}
              title={team}
              selected={team === current}
              onClick={() => assignTeam(team)}
            />
          ))}
        </MenuSection>
      </div>
      <form className="flex gap-1 p-1" onSubmit={assignTypedTeam}>
        <TextField
          autoFocus
          label={translate("sidebar.section.newContextAria")}
          placeholder={translate("sidebar.section.newContext")}
          maxLength={TEAM_NAME_LENGTH}
          className="min-w-0 flex-1"
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        <Button type="submit" size="large" disabled={!typed.trim()}>
          {translate("common.add")}
        </Button>
      </form>
      {current && (
        <div role="menu" aria-label={translate("sidebar.section.removeFromContext")}>
          <MenuSeparator />
          <MenuItem
            compact
            danger
            icon={<FolderMinus />}
            title={translate("sidebar.section.removeFromContext")}
            onClick={() => assignTeam(null)}
          />
        </div>
      )}
    </FloatingMenu>
  );
}
