import type { FastControl } from "./surface";

/** Words on buttons that pay, order, book, send, post or delete, in the app's languages. */
const DEFINITE_WORDS = [
  "pay|paypal|buy|purchase|order|book|reserve|rent|donate|transfer|withdraw|bid|subscribe",
  "send|post|publish|tweet|reply|delete|erase|destroy|apply now",
  "bestellen|kaufen|bezahlen|zahlen|buchen|reservieren|spenden|überweisen|abonnieren",
  "(?:bestellung|kauf|buchung|gebot) (?:aufgeben|abgeben|abschließen|abschliessen)|bieten|mitbieten",
  "senden|absenden|abschicken|verschicken|antworten|posten|veröffentlichen|löschen",
  "payer|acheter|commander|(?:passer|finaliser) (?:la |ma )?commande|réserver|virer|s['’]abonner",
  "envoyer|répondre|publier|supprimer|effacer",
  "pagar|comprar|pedir|pedido|reservar|donar|transferir|suscribir(?:se|me)?|enviar|responder|publicar|eliminar|borrar",
  "encomendar|doar|assinar|postar|apagar|excluir",
  "оплатити|сплатити|купити|придбати|замовити|забронювати|пожертвувати|переказати|підписатися",
  "надіслати|відправити|відповісти|опублікувати|видалити",
];

/**
 * Counterparts of `DEFINITE_WORDS` for languages that are written without spaces, and stems of inflected words. They
 * match anywhere in a label.
 */
const DEFINITE_PARTS = [
  "भुगतान|खरीद|ऑर्डर|बुक कर|दान कर|भेज|जवाब दें|पोस्ट कर|प्रकाशित|हटा|मिटा",
  "支払|購入|注文|予約|寄付|振込|送金|送信|投稿|返信|公開|削除",
  "支付|付款|购买|購買|下单|下單|订购|訂購|预订|預訂|捐款|转账|轉帳|订阅|訂閱",
  "发送|發送|传送|傳送|送出|发布|發布|發佈|发表|發表|回复|回覆|删除|刪除",
];

const DEFINITE = new RegExp(`(?<!\\p{L})(?:${DEFINITE_WORDS.join("|")})(?!\\p{L})|${DEFINITE_PARTS.join("|")}`, "iu");

const DOUBTFUL_WORDS = [
  "ok|okay|yes|confirm|submit|continue|finish|done|complete|accept|agree|save and|proceed|finali[sz]e",
  "ja|bestätigen|weiter|fertig|abschließen|übernehmen|oui|confirmer|valider|continuer|terminer|accepter",
  "sí|sim|confirmar|continuar|terminar|finalizar|concluir|aceptar|aceitar",
  "так|підтвердити|продовжити|готово|завершити|прийняти",
];
const DOUBTFUL_PARTS =
  "हाँ|पुष्टि|जारी|ठीक|सबमिट|स्वीकार|はい|確認|確定|次へ|続|完了|同意|确认|確認|确定|继续|繼續|提交|完成";

/** Matches labels such as "Confirm", whose effect depends on the page. */
const DOUBTFUL = new RegExp(`^(?:(?:${DOUBTFUL_WORDS.join("|")})(?!\\p{L})|${DOUBTFUL_PARTS})`, "iu");

/** A stricter pattern for links, because most links only lead to a page about the topic, such as "Order history". */
const DEFINITE_LINK = new RegExp(
  [
    "(?<!\\p{L})(?:pay now|buy now|order now|place order|delete|send now|publish now)(?!\\p{L})",
    "(?<!\\p{L})(?:löschen|supprimer|eliminar|borrar|apagar|excluir|видалити)(?!\\p{L})|हटाए|削除|删除|刪除",
  ].join("|"),
  "iu",
);

/** Whether pressing a control is irreversible; "unknown" if its label is ambiguous. */
export function isIrreversible({ role, label }: Pick<FastControl, "role" | "label">): boolean | "unknown" {
  if (["textbox", "searchbox", "combobox", "checkbox", "radio", "option", "tab"].includes(role)) return false;
  if (role === "link") return DEFINITE_LINK.test(label);
  if (DEFINITE.test(label)) return true;
  return DOUBTFUL.test(label.trim()) ? "unknown" : false;
}
