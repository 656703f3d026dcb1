/**
 * Shared UI components. The gallery at `/gallery` shows them; start the app with `--faults` to serve it.
 *
 * All overlays build on `layer.tsx`: the topmost one handles Escape and the phone's back button, an outside press
 * closes it, Tab stays inside, and focus is restored on close. Do not add listeners for these yourself.
 * - a menu or small form at a control: `usePopover` with `PopoverMenu` or `Popover`
 * - a menu at the pointer: `FloatingMenu`
 * - content or a form: `Dialog`; on the phone also `BottomSheet`
 * - confirming an irreversible action: `ModalShell`
 * - a message that outlives its screen: `showNotice` and `showError` in `lib/notices`
 */

export { Badge, KeyCap } from "./badge";
export { Banner } from "./banner";
export { BotAvatarGroup } from "./bot-avatar-group";
export { BotChecklist } from "./bot-checklist";
export { BottomSheet } from "./bottom-sheet";
export { Button, ButtonLink, IconButton } from "./button";
export { Card, CardGrid, CardItem, CardList } from "./card";
export { Chip } from "./chip";
export { ModalShell } from "./confirm-dialog";
export { ConnectionHeader } from "./connection-header";
export { ConversationHeader } from "./conversation-header";
export { CopyCommandRow } from "./copy-command-row";
export { Dialog } from "./dialog";
export { Disclosure } from "./disclosure";
export { ElapsedTimer } from "./elapsed-timer";
export { EmptyPage } from "./empty-page";
export { EngineInstanceIcon, EngineKindIcon, ProviderIcon } from "./engine-icon";
export { ErrorLine } from "./error-line";
export { Field } from "./field";
export { FileDropZone } from "./file-drop-zone";
export { FileName } from "./file-name";
export { FileTypeIcon } from "./file-type-icon";
export { Fold } from "./fold";
export { InitialsAvatar } from "./initials-avatar";
export { InitialsBadge } from "./initials-badge";
export { InlineButton } from "./inline-button";
export { InlineRenameField, NameEditor } from "./inline-rename-field";
export { ListRow } from "./list-row";
export { LoadError, LoadedView } from "./loaded-view";
export { LoadingLine } from "./loading-line";
export { LoadingCards, LoadingPicture, LoadingRows } from "./loading-shape";
export { LongText } from "./long-text";
export { FloatingMenu, type MenuPoint, PointPopoverMenu, PopoverMenu } from "./menu";
export { MenuItem, MenuSection, MenuSeparator } from "./menu-item";
export { ModeSwitcher } from "./mode-switcher";
export { NoticeHost } from "./notice-host";
export { PathCrumbs } from "./path-crumbs";
export { PersonOrBotAvatar } from "./person-or-bot-avatar";
export { PlaceIcon } from "./place-icon";
export { Plate } from "./plate";
export { Popover, usePopover } from "./popover";
export { ProgressBar } from "./progress-bar";
export { PulseDots } from "./pulse-dots";
export { QrCode } from "./qr-code";
export { RefreshButton, RefreshedContent } from "./refreshed-content";
export { SegmentedControl } from "./segmented-control";
export { SettingRow, SettingsCard } from "./settings-card";
export { SideSheet } from "./side-sheet";
export { Skeleton } from "./skeleton";
export { Spinner } from "./spinner";
export { StatusTag } from "./status-tag";
export { Switch } from "./switch";
export { SwitchRow } from "./switch-row";
export { SearchField, SelectField, TextArea, TextField } from "./text-field";
export { TextLink } from "./text-link";
export { ToolIcon } from "./tool-icon";
export { ToolPage } from "./tool-page";
export { Tooltip } from "./tooltip";
export { useBriefValue } from "./use-brief-value";
export { useCopy } from "./use-copy";
export { useFilePicker } from "./use-file-picker";
export { useFocusAfterAction } from "./use-focus-after-action";
export { useLongPress } from "./use-long-press";
export { type Question, useQuestion } from "./use-question";
