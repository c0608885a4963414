import type { KeyboardEvent, MouseEvent, ReactNode, Ref, SyntheticEvent } from "react";

interface OpenableProps {
  label: string;
  className?: string;
  ref?: Ref<HTMLDivElement>;
  onOpen: (event: SyntheticEvent) => void;
  children: ReactNode;
}

/** Opens as a whole, by click or key, although it holds buttons of its own. */
export function Openable({ label, className, ref, onOpen, children }: OpenableProps) {
  const onClick = (event: MouseEvent<HTMLElement>) => {
    const { target, currentTarget } = event;
    const own = (target as Element).closest("button, a, [role=alertdialog]");
    // Words that are being selected aren't a click.
    if ((!own || !currentTarget.contains(own)) && !window.getSelection()?.toString()) onOpen(event);
  };
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
    event.preventDefault();
    onOpen(event);
  };
  return (
    // biome-ignore-start lint/a11y/useSemanticElements: no button may hold buttons
    // biome-ignore-start lint/a11y/noNoninteractiveTabindex: the keys need it
    <div
      ref={ref}
      role="group"
      aria-label={label}
      tabIndex={0}
      className={className}
      onClick={onClick}
      onKeyDown={onKeyDown}
    >
      {children}
    </div>
    // biome-ignore-end lint/a11y/noNoninteractiveTabindex: the keys need it
    // biome-ignore-end lint/a11y/useSemanticElements: no button may hold buttons
  );
}
