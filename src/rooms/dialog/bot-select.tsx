import { SelectField } from "@/ui";
import type { RoomBot } from "../people/room-bots";

/** The props that the pages for one bot in the rooms dialog share. */
export interface BotRoomsPanelProps {
  readonly bots: readonly RoomBot[];
  readonly bot: RoomBot;
  readonly onChooseBot: (botId: string) => void;
  readonly onOpen: (roomId: string) => void;
  readonly onClose: () => void;
}

interface RoomsBotSelectProps extends Pick<BotRoomsPanelProps, "bots" | "bot" | "onChooseBot"> {
  readonly label: string;
}

export function RoomsBotSelect({ label, bots, bot, onChooseBot }: RoomsBotSelectProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the select is inside SelectField
    <label className="grid grid-cols-1 gap-1.5">
      <span className="font-medium">{label}</span>
      <SelectField value={bot.id} onChange={({ target }) => onChooseBot(target.value)}>
        {bots.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </SelectField>
    </label>
  );
}
