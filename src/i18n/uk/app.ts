import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "Ботів поки немає. Створіть першого, щоб почати спілкування.",
  "app.empty.connecting": "Підключення до Orvane…",
  "app.empty.connectingHint":
    "За повільного з’єднання це триває кілька секунд. Якщо напис не зникає, перевірте інтернет.",
} satisfies MessageTable;
