import type { MessageTable } from "../en";

export const skills = {
  "skills.learned.hintOn": "从“验证”卡片将机器人的验证过程保存为技能，或在下方导入一项。",
  "skills.learned.hintOff": "技能编写已关闭，但你已启用的技能仍可在这里管理。",
} satisfies MessageTable;
