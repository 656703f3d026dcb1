import { useState } from "react";
import { useAvatarImage } from "@/lib/images/avatar-image";
import type { Bot } from "@/lib/records/bot";
import { useMascotLook } from "./appearance";
import { type AvatarCrop, avatarFields } from "./avatar-fields";
import { Mascot, type MascotBehaviour } from "./mascot";

/** The bot fields needed to render an avatar. */
export type AvatarBot = Pick<Bot, "name" | "color"> &
  Partial<Pick<Bot, "id" | "mascotProp" | "avatarUrl" | "avatarCrop">> & { readonly mascotBody?: string | null };

export interface BotAvatarProps extends MascotBehaviour {
  readonly bot: AvatarBot;
  readonly size?: number;
  /** The accessible name; defaults to the bot's name. */
  readonly label?: string;
}

const CORNERS: Readonly<Record<AvatarCrop, string | undefined>> = {
  mascot: undefined,
  circle: "50%",
  rounded: "22%",
  square: "0",
};

/** A bot's avatar: its uploaded image, or its mascot if there is no image or it fails to load. */
export function BotAvatar({ bot, size = 44, label, ...behaviour }: BotAvatarProps) {
  const look = useMascotLook();
  const { crop, url = "" } = avatarFields(bot);
  const { src, error } = useAvatarImage(crop === "mascot" ? "" : url);
  const [brokenUrl, setBrokenUrl] = useState<string>();

  if (url === "" || crop === "mascot" || error || brokenUrl === url) {
    return (
      <Mascot
        look={look}
        seed={bot.id || bot.name}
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
  // An <img> without a source would show a broken-image icon while loading.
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
