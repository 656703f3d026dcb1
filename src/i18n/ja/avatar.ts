import type { MessageTable } from "../en";

export const avatar = {
  "avatar.styleNote": "クラシックまたはぬいぐるみのスタイルは、すべてのボットに対して次の場所で設定します：",
  "avatar.styleNoteLink": "外観",
} satisfies MessageTable;
