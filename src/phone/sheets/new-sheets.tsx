import { Bot as BotIcon, Folder, Users } from "lucide-react";
import { type FormEvent, useState } from "react";
import { z } from "zod";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { useDispatch, useStore } from "@/store";
import { createTeam } from "@/store/team-names";
import { useDerived } from "@/store/use-derived";
import { BotChecklist, BottomSheet, Button, Chip, ErrorLine, ListRow } from "@/ui";
import { avatarBotOf } from "@/ui/bot-face";
import { PhoneField, SheetTextField } from "./sheet-fields";

const typedName = z.string();

interface SheetProps {
  readonly onClose: () => void;
}

export interface PhoneNewSheetProps extends SheetProps {
  readonly onNewRoom: () => void;
  readonly onNewTeam: () => void;
}

/** Lists what can be created from the home screen. */
export function PhoneNewSheet({ onClose, onNewRoom, onNewTeam }: PhoneNewSheetProps) {
  const dispatch = useDispatch();
  return (
    <BottomSheet open title={translate("phone.new.title")} onClose={onClose}>
      <ListRow
        icon={<BotIcon />}
        label={translate("sidebar.newBot")}
        onClick={() => {
          onClose();
          dispatch({ type: "toggleNewBot", open: true });
        }}
      />
      <ListRow
        icon={<Users />}
        label={translate("phone.new.room")}
        hint={translate("phone.new.roomHint")}
        onClick={onNewRoom}
      />
      <ListRow
        icon={<Folder />}
        label={translate("phone.new.team")}
        hint={translate("phone.new.teamHint")}
        onClick={onNewTeam}
      />
    </BottomSheet>
  );
}

export interface PhoneNewRoomSheetProps extends SheetProps {
  readonly teams: readonly string[];
}

/** Creates a group chat with the chosen bots. */
export function PhoneNewRoomSheet({ teams, onClose }: PhoneNewRoomSheetProps) {
  const dispatch = useDispatch();
  const typed = useKeptInput("name of a new room", "", typedName);
  const [team, setTeam] = useState("");
  const [picked, setPicked] = useState<ReadonlySet<string>>(new Set());
  const [isCreating, setCreating] = useState(false);
  const name = typed.value.trim();
  function create(event: FormEvent) {
    event.preventDefault();
    if (!name || picked.size === 0 || isCreating) return;
    setCreating(true);
    dispatch({
      type: "createGroup",
      name,
      memberIds: [...picked],
      section: team || undefined,
      onCreated() {
        typed.discard();
        onClose();
      },
      onError: () => setCreating(false), // the sheet keeps the input
    });
  }
  return (
    <BottomSheet open title={translate("phone.new.room")} onClose={() => !isCreating && onClose()}>
      <form className="flex flex-col gap-4 px-3 pb-3" onSubmit={create}>
        <PhoneField label={translate("phone.room.name")}>
          <SheetTextField
            label={translate("phone.room.name")}
            placeholder={translate("phone.room.namePlaceholder")}
            value={typed.value}
            onChange={typed.change}
          />
        </PhoneField>
        {teams.length > 0 && (
          <PhoneField label={translate("phone.room.team")}>
            <div className="flex flex-wrap gap-1.5">
              {["", ...teams].map((choice) => (
                <Chip
                  key={choice}
                  outlined
                  aria-pressed={choice === team}
                  className="h-10! px-3.5! aria-pressed:border-accent-border aria-pressed:bg-accent-tint aria-pressed:text-ink"
                  onClick={() => setTeam(choice)}
                >
                  <span className="truncate">{choice || translate("phone.team.none")}</span>
                </Chip>
              ))}
            </div>
          </PhoneField>
        )}
        <BotPicker
          label={translate("phone.room.members", { count: picked.size })}
          hint={translate("phone.room.membersHint")}
          picked={picked}
          onChange={setPicked}
        />
        <Button type="submit" size="large" variant="accent" busy={isCreating} disabled={!name || picked.size === 0}>
          {translate("phone.room.create")}
        </Button>
      </form>
    </BottomSheet>
  );
}

export function PhoneNewTeamSheet({ onClose }: SheetProps) {
  const store = useStore();
  const typed = useKeptInput("name of a new team", "", typedName);
  const [picked, setPicked] = useState<ReadonlySet<string>>(new Set());
  const saving = useAction({ title: translate("phone.new.team") });
  const name = typed.value.trim();
  async function save() {
    await createTeam(store, name, [...picked]);
    typed.discard();
  }
  function create(event: FormEvent) {
    event.preventDefault();
    if (name && picked.size > 0) void saving.run(save, onClose);
  }
  return (
    <BottomSheet open title={translate("phone.new.team")} onClose={onClose}>
      <form className="flex flex-col gap-4 px-3 pb-3" onSubmit={create}>
        <PhoneField label={translate("team.name")}>
          <SheetTextField
            label={translate("team.name")}
            placeholder={translate("phone.team.namePlaceholder")}
            value={typed.value}
            onChange={typed.change}
          />
        </PhoneField>
        <BotPicker
          label={translate("phone.team.pick", { count: picked.size })}
          hint={translate("phone.team.pickHint")}
          picked={picked}
          onChange={setPicked}
        />
        <ErrorLine text={saving.error} />
        <Button
          type="submit"
          size="large"
          variant="accent"
          busy={saving.isRunning}
          disabled={!name || picked.size === 0}
        >
          {translate(saving.isRunning ? "team.saving" : "team.create")}
        </Button>
      </form>
    </BottomSheet>
  );
}

interface BotPickerProps {
  readonly label: string;
  readonly hint: string;
  readonly picked: ReadonlySet<string>;
  readonly onChange: (picked: ReadonlySet<string>) => void;
}

function BotPicker({ label, hint, picked, onChange }: BotPickerProps) {
  const bots = useDerived(({ bots: all }) => all.filter(({ hidden }) => !hidden).map(avatarBotOf));
  return (
    <PhoneField label={label} hint={hint}>
      <BotChecklist
        bots={bots}
        pickedIds={picked}
        emptyHint={translate("sidebar.newChannel.emptyHint")}
        onChange={onChange}
      />
    </PhoneField>
  );
}
