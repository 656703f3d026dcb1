import { useState } from "react";
import { useAvatarImage } from "@/lib/images/avatar-image";
import type { Bot } from "@/lib/records/bot";
import { type AvatarCrop, avatarFields } from "./avatar-fields";
import { Mascot, type MascotBehaviour } from "./mascot";

/** What a picture of a bot is made from. */
export type PicturedBot = Pick<Bot, "name" | "color"> &
  Partial<Pick<Bot, "id" | "mascotProp" | "avatarUrl" | "avatarCrop">> & { readonly mascotBody?: string | null };

export interface BotAvatarProps extends MascotBehaviour {
  readonly bot: PicturedBot;
  readonly size?: number;
  /** Its accessible name; the bot's own name when missing. */
  readonly label?: string;
}

const CORNERS: Readonly<Record<AvatarCrop, string | undefined>> = {
  mascot: undefined,
  circle: "50%",
  rounded: "22%",
  square: "0",
};

/** How every screen shows a bot: by its uploaded picture, or by its mascot where it has none or the picture fails. */
export function BotAvatar({ bot, size = 44, label, ...behaviour }: BotAvatarProps) {
  const { crop, url = "" } = avatarFields(bot);
  const { src, error } = useAvatarImage(crop === "mascot" ? "" : url);
  const [brokenUrl, setBrokenUrl] = useState<string>();

  if (url === "" || crop === "mascot" || error || brokenUrl === url) {
    return (
      <Mascot
        bodyId={bot.mascotBody}
        prop={bot.mascotProp}
        {...behaviour}
        color={bot.color}
        size={size}
        label={label ?? bot.name}
      />
    );
  }
  const name = label ?? (bot.name ? `${bot.name} avatar` : "Bot avatar");
  const shape = { width: size, height: size, borderRadius: CORNERS[crop] };
  // An image element without a source would show a torn picture until the real one is there.
  if (!src) return <span aria-hidden="true" className="block flex-none bg-raised" style={shape} />;
  return (
    <img
      src={src}
      width={size}
      height={size}
      alt={name}
      draggable={false}
      className="block flex-none bg-raised object-cover"
      style={shape}
      onError={() => setBrokenUrl(url)}
    />
  );
}
