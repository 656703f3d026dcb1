import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { defaultMascotProp, MASCOT_PROPS } from "@/mascot/accessories";
import { useMascotLook } from "@/mascot/appearance";
import { MASCOT_BODIES, resolveBodyId } from "@/mascot/bodies";
import { MASCOT_COLORS } from "@/mascot/colors";
import { Mascot } from "@/mascot/mascot";
import { MASCOT_MOODS, type MascotState } from "@/mascot/states";
import { type BotPatch, useDispatch } from "@/store";
import { TextLink } from "@/ui";
import { Hint } from "../section-parts";
import { Tile, TileGroup } from "./choice-tiles";

/** As [id, label]. Null leaves the choice to `defaultMascotProp`. */
const PROP_CHOICES = [
  [null, "Surprise me"],
  ["none", "No prop"],
  ...MASCOT_PROPS.filter(([id]) => id !== "none"),
] as const;

interface MascotChoicesProps {
  readonly bot: Bot;
  readonly activeState: MascotState;
  readonly onPatch: (patch: BotPatch) => void;
}

/** The pickers for a mascot's expression, colour, body and accessory. */
export function MascotChoices({ bot, activeState, onPatch }: MascotChoicesProps) {
  const dispatch = useDispatch();
  const look = useMascotLook();
  const still = {
    look,
    seed: bot.id,
    color: bot.color,
    bodyId: bot.mascotBody,
    prop: bot.mascotProp,
    animated: false,
  };
  return (
    <>
      <Hint>
        {translate("avatar.styleNote")}{" "}
        <TextLink onClick={() => dispatch({ type: "toggleAppSettings", open: true, section: "appearance" })}>
          {translate("avatar.styleNoteLink")}
        </TextLink>
        .
      </Hint>
      <TileGroup title="Expression" className="grid-cols-5">
        {MASCOT_MOODS.map((mood) => (
          <Tile
            key={mood}
            label={`Use ${mood} expression`}
            title={mood}
            pressed={mood === activeState}
            onClick={() => onPatch({ mascotExpression: mood })}
          >
            <Mascot {...still} state={mood} size={42} />
          </Tile>
        ))}
      </TileGroup>
      <TileGroup title="Color" className="grid-cols-10">
        {Object.entries(MASCOT_COLORS).map(([color, background]) => (
          <Tile
            key={color}
            label={`Use ${color} mascot color`}
            title={color}
            pressed={color === bot.color}
            onClick={() => onPatch({ color })}
          >
            <span className="size-5 rounded-full" style={{ background }} />
          </Tile>
        ))}
      </TileGroup>
      <TileGroup title="Body" className="grid-cols-5">
        {Object.entries(MASCOT_BODIES).map(([id, { name }]) => (
          <Tile
            key={id}
            label={`Use the ${name} body`}
            title={name}
            pressed={id === resolveBodyId(bot.mascotBody)}
            onClick={() => onPatch({ mascotBody: id })}
          >
            <Mascot {...still} bodyId={id} size={34} />
          </Tile>
        ))}
      </TileGroup>
      {look === "plush" && (
        <TileGroup title="Prop" note="Swaps for a work tool while busy" className="grid-cols-6">
          {PROP_CHOICES.map(([id, name]) => (
            <Tile
              key={name}
              label={`Use ${name}`}
              title={name}
              pressed={id === bot.mascotProp}
              onClick={() => onPatch({ mascotProp: id })}
            >
              <Mascot {...still} prop={id ?? defaultMascotProp(bot.id)} size={40} />
              {id === null && (
                <span aria-hidden="true" className="absolute right-0.5 bottom-0.5 rounded-xs bg-raised px-1 text-2xs">
                  auto
                </span>
              )}
            </Tile>
          ))}
        </TileGroup>
      )}
    </>
  );
}
