import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "Ботів поки немає. Створіть першого, щоб почати спілкування.",
  "app.empty.connecting": "Підключення до Orvane…",
  "app.empty.connectingHint":
    "За повільного з’єднання це триває кілька секунд. Якщо напис не зникає, перевірте інтернет.",
  "app.updated": "Orvane оновлено. Перезавантажте сторінку, щоб продовжити. Ненадіслані повідомлення збережуться.",
  "app.reload": "Перезавантажити",
  "app.partMissing": "Не вдалося завантажити цю частину Orvane. Перевірте з’єднання або перезавантажте сторінку.",
} satisfies MessageTable;
