import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "Цієї розмови тут більше немає.",
  "thread.goneShowing": "Цієї розмови тут більше немає. Натомість показано {name}.",
  "thread.deletedElsewhere": "Цю розмову видалено в іншому місці",
  "thread.unsentKept": "Ненадіслане тепер у полі повідомлення.",
} satisfies MessageTable;
