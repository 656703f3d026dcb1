import { Trash2, Upload } from "lucide-react";
import { useAction } from "@/lib/local-api/use-action";
import { useOrganizationBranding } from "@/lib/organization/use-organization-branding";
import type { Bot } from "@/lib/records/bot";
import { BotAvatar } from "@/mascot";
import { AVATAR_CROPS, type AvatarCrop, avatarFields } from "@/mascot/avatar-fields";
import { botExpression } from "@/mascot/bot-expression";
import { type BotPatch, useAppStore } from "@/store";
import { Button, ErrorLine, IconButton, SegmentedControl, SettingsCard, useFilePicker } from "@/ui";
import { Hint } from "../section-parts";
import { AVATAR_FILE_TYPES, iconFile, uploadAvatarFile } from "./avatar-upload";
import { Tile, TileGroup } from "./choice-tiles";
import { MascotChoices } from "./mascot-choices";

const AVATAR_SHAPE_LABELS: Readonly<Record<AvatarCrop, string>> = {
  mascot: "Mascot",
  circle: "Circle",
  rounded: "Rounded",
  square: "Square",
};

const DEFAULT_MASCOT: BotPatch = {
  avatarCrop: "mascot",
  color: "green",
  mascotExpression: null,
  mascotBody: "cursor",
  mascotStyle: null,
  mascotProp: null,
};

interface BotAvatarEditorProps {
  readonly bot: Bot;
  readonly onPatch: (patch: BotPatch) => void;
}

export function BotAvatarEditor({ bot, onPatch }: BotAvatarEditorProps) {
  const motion = useAppStore(({ mascotMotion }) => (mascotMotion?.botId === bot.id ? mascotMotion : undefined));
  const branding = useOrganizationBranding();
  const [openPicker, picker] = useFilePicker(([file]) => file && void upload(file), { accept: AVATAR_FILE_TYPES });
  const { isRunning: isUploading, error, run } = useAction({ title: `Avatar of ${bot.name}` });
  const { crop } = avatarFields(bot);
  const activeState = botExpression(bot);

  const upload = (file: File) =>
    run(async () =>
      onPatch({ avatarUrl: await uploadAvatarFile(file), avatarCrop: crop === "mascot" ? "circle" : crop }),
    );
  // Runs as an action to clear an earlier upload's error.
  const removeImage = () => run(async () => onPatch({ avatarUrl: null, avatarCrop: "mascot" }));

  return (
    <SettingsCard
      title="Avatar"
      action={
        <Button variant="plain" className="-mr-2" disabled={isUploading} onClick={() => onPatch(DEFAULT_MASCOT)}>
          Reset mascot
        </Button>
      }
    >
      <fieldset disabled={isUploading} className="grid min-w-0 grid-cols-1 gap-4">
        {branding && branding.icons.length > 0 && (
          <TileGroup title={`${branding.name} icons`} className="grid-cols-6">
            {branding.icons.map((icon) => (
              <Tile
                key={icon.id}
                label={`Use ${icon.name} icon`}
                title={icon.name}
                onClick={() => upload(iconFile(icon))}
              >
                <img src={icon.image} alt="" className="size-9 rounded-sm" />
              </Tile>
            ))}
          </TileGroup>
        )}
        <div className="flex items-center gap-4">
          <BotAvatar bot={bot} size={112} state={activeState} motion={motion?.kind} motionKey={motion?.nonce} />
          <div className="min-w-0 flex-1">
            <div className="flex gap-1">
              <Button icon={<Upload />} busy={isUploading} onClick={openPicker}>
                Upload image
              </Button>
              {bot.avatarUrl && (
                <IconButton
                  icon={<Trash2 />}
                  label="Remove custom avatar image"
                  hint="Remove custom image"
                  onClick={removeImage}
                />
              )}
            </div>
            <Hint className="mt-1.5">PNG, JPEG, GIF, or WebP · up to 10 MB</Hint>
            <ErrorLine text={error} />
          </div>
          {picker}
        </div>
        <TileGroup title="Shape" className="grid-cols-1">
          <SegmentedControl
            label="Shape"
            variant="dense"
            options={AVATAR_CROPS.map((value) => ({ value, label: AVATAR_SHAPE_LABELS[value] }))}
            value={crop}
            onChange={(avatarCrop) => onPatch({ avatarCrop })}
          />
        </TileGroup>
        {crop === "mascot" && <MascotChoices bot={bot} activeState={activeState} onPatch={onPatch} />}
      </fieldset>
    </SettingsCard>
  );
}
