import {
  type ChangeEvent,
  type ComponentPropsWithoutRef,
  type CSSProperties,
  type KeyboardEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from "react";
import { isComposing } from "../../ui/fields/inputMethod";
import { classNames } from "../../ui/styles/classNames";
import styles from "./AutoGrowInput.module.css";

const EMPTY_LINE_HEIGHT = 24;
/** To measure the text costs as much at each key as all else that it sets off. */
const SIZES_ITSELF = globalThis.CSS?.supports("field-sizing", "content") ?? false;

interface AutoGrowInputProps
  extends Omit<ComponentPropsWithoutRef<"textarea">, "value" | "onChange" | "onKeyDown" | "rows"> {
  value: string;
  onChange: (value: string) => void;
  onSend: () => void;
  /** The member typed "/" into the empty field, which stays empty. */
  onSlash?: () => void;
  singleLineWhenEmpty?: boolean;
  /** In pixels; beyond it the text scrolls. */
  maxHeight?: number;
  /** Each new truthy value asks for the focus. */
  focusSignal?: unknown;
}

/** The chat's text field: grows with its text and sends on Enter. */
export function AutoGrowInput({
  value,
  onChange,
  onSend,
  onSlash,
  singleLineWhenEmpty = false,
  maxHeight = 168,
  focusSignal,
  className,
  ...area
}: AutoGrowInputProps) {
  const element = useRef<HTMLTextAreaElement>(null);
  /** A view that is shown again runs its effects anew, and mustn't take the caret from another field. */
  const answered = useRef<unknown>(undefined);

  const fit = () => {
    const field = element.current;
    if (!field || SIZES_ITSELF) return;
    field.style.height = "auto";
    const isOneLine = singleLineWhenEmpty && !field.value;
    const wanted = isOneLine ? EMPTY_LINE_HEIGHT : field.scrollHeight;
    field.style.height = `${Math.min(wanted, isOneLine ? wanted : maxHeight)}px`;
    field.style.overflowY = !isOneLine && wanted > maxHeight ? "auto" : "hidden";
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: these are what changes the height
  useLayoutEffect(fit, [value, singleLineWhenEmpty, maxHeight, area.placeholder]);

  const onWidth = useEffectEvent(fit);
  useEffect(() => {
    const field = element.current;
    if (!field || SIZES_ITSELF) return;
    let width = field.clientWidth;
    const observer = new ResizeObserver(() => {
      if (field.clientWidth === width) return;
      width = field.clientWidth;
      // A new height within the same frame would be reported as an endless loop.
      requestAnimationFrame(() => onWidth());
    });
    observer.observe(field);
    return () => observer.disconnect();
  }, []);

  useEffect(() => {
    const field = element.current;
    const isNew = focusSignal !== answered.current;
    answered.current = focusSignal;
    if (!isNew || !focusSignal || !field) return;
    field.focus();
    field.setSelectionRange(field.value.length, field.value.length);
  }, [focusSignal]);

  const isOneLine = singleLineWhenEmpty && !value;
  // Its place may have less room than that.
  const most = isOneLine ? EMPTY_LINE_HEIGHT : `min(${maxHeight}px, var(--zq-text-room, 100vh))`;
  const ownSize: CSSProperties = { maxHeight: most, overflowY: isOneLine ? "hidden" : "auto" };

  const onText = (event: ChangeEvent<HTMLTextAreaElement>) => {
    const text = event.target.value;
    if (text === "/" && onSlash) {
      onSlash();
      onChange("");
    } else {
      onChange(text);
    }
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "Enter" || event.shiftKey || isComposing(event)) return;
    event.preventDefault();
    // A key that stays down sends, and doesn't stop what it has sent.
    if (!event.repeat) onSend();
  };

  return (
    <textarea
      dir="auto"
      {...area}
      ref={element}
      rows={1}
      style={SIZES_ITSELF ? ownSize : undefined}
      className={classNames(styles.input, className)}
      value={value}
      onChange={onText}
      onKeyDown={onKeyDown}
    />
  );
}
