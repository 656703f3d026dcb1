/**
 * The shared parts of the interface. `/gallery` shows each of them; a start with `--faults` serves that page.
 *
 * What opens over the page stands on one base (`layer.tsx`): the topmost answers Escape and the phone's back button, a
 * press elsewhere closes it, Tab stays inside, and focus returns to where it was. Nobody listens for those keys again.
 * - a menu or a small form at a control: `usePopover` with `PopoverMenu` or `Popover`
 * - a menu at the pointer: `FloatingMenu`
 * - something to read or fill in: `Dialog`; on the phone also `BottomSheet`
 * - a question before something final: `ModalShell`
 * - what has just been done: `Notice`
 */

export { Badge, KeyCap } from "./badge";
export { Banner } from "./banner";
export { BotAvatarGroup } from "./bot-avatar-group";
export { BottomSheet } from "./bottom-sheet";
export { Button, IconButton } from "./button";
export { Chip } from "./chip";
export { ConfirmDialog, ModalShell } from "./confirm-dialog";
export { CopyCommandRow } from "./copy-command-row";
export { Dialog } from "./dialog";
export { ElapsedTimer } from "./elapsed-timer";
export { FileTypeIcon } from "./file-type-icon";
export { InitialsAvatar } from "./initials-avatar";
export { InitialsBadge } from "./initials-badge";
export { InlineRenameField, NameEditor } from "./inline-rename-field";
export { ListRow } from "./list-row";
export { LongText } from "./long-text";
export { FloatingMenu, type MenuPoint, PointPopoverMenu, PopoverMenu } from "./menu";
export { MenuItem, MenuSection, MenuSeparator } from "./menu-item";
export { Notice } from "./notice";
export { PathCrumbs } from "./path-crumbs";
export { PersonOrBotAvatar } from "./person-or-bot-avatar";
export { PlaceIcon } from "./place-icon";
export { Plate } from "./plate";
export { Popover, usePopover } from "./popover";
export { PulseDots } from "./pulse-dots";
export { SettingRow, SettingsCard } from "./settings-card";
export { Skeleton } from "./skeleton";
export { Spinner } from "./spinner";
export { Switch } from "./switch";
export { SearchField, SelectField, TextArea, TextField } from "./text-field";
export { ToolIcon } from "./tool-icon";
export { Tooltip } from "./tooltip";
export { useCopy } from "./use-copy";
export { useLongPress } from "./use-long-press";
