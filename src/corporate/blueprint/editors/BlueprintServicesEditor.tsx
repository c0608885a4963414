/*
 * Shows a project's services as chips and, once opened, lets the member switch those of the
 * catalog on and off or type others. The working value holds the chosen services together with the
 * text still being typed, so each change must hand over both. Chosen services that the catalog
 * lacks appear as chips that can be removed, through the same `toggle` as the catalog's buttons.
 */
import { TextField } from "../../../ui/fields/Field";
import { isComposing } from "../../../ui/fields/inputMethod";
import { SignButton, WordButton } from "../../../ui/primitives/WordButton";
import { CORPORATE_SERVICE_CATALOG, formatCorporateServiceLabel } from "../../brief/corporateServices";
import { BlueprintChip, LabelChips } from "./BlueprintChip";
import { EditorFoot } from "./EditorFoot";
import styles from "./editors.module.css";
import { type EditedField, useOpenEditor } from "./useOpenEditor";
import { withTypedService } from "./writtenFields";

type BlueprintServicesEditorProps = Omit<EditedField<"services">, "field" | "label">;

/** The House's services for a project, chosen from its catalog or named by the member. */
export function BlueprintServicesEditor(props: BlueprintServicesEditorProps) {
  // The fixed names come after the spread, and `as const` keeps "services" a literal type for the
  // hook.
  const edited = { ...props, field: "services", label: "Services" } as const;
  const editor = useOpenEditor(edited);
  if (!editor.working) {
    return (
      <>
        {edited.value.length > 0 ? <LabelChips labels={edited.value} /> : <p className={styles.empty}>Unspecified</p>}
        <WordButton
          quiet
          ref={editor.opener}
          className={styles.opener}
          onClick={() => editor.open({ chosen: edited.value, typed: "" })}
        >
          AMEND SERVICES
        </WordButton>
      </>
    );
  }
  const { chosen, typed } = editor.working;
  const toggle = (service: string) => {
    // A shorter list means that the service was chosen, and it is now left out. With A and B
    // chosen, toggling A leaves B, while toggling C filters nothing out and adds it at the end.
    const others = chosen.filter((each) => each !== service);
    editor.change({ chosen: others.length < chosen.length ? others : [...chosen, service], typed });
  };
  const add = () => {
    // A text that gives no label is left in the field and adds nothing. Otherwise the field is
    // emptied in the same change that adds the service.
    if (formatCorporateServiceLabel(typed)) editor.change({ chosen: withTypedService({ chosen, typed }), typed: "" });
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame
    <div role="group" aria-label={edited.label} className={styles.editor}>
      {CORPORATE_SERVICE_CATALOG.map((service) => {
        const isChosen = chosen.includes(service);
        return (
          <button
            key={service}
            type="button"
            aria-pressed={isChosen}
            className={styles.choice}
            onClick={() => toggle(service)}
          >
            {isChosen ? "✓" : "+"} {service}
          </button>
        );
      })}
      {chosen
        .filter((service) => !CORPORATE_SERVICE_CATALOG.includes(service))
        .map((service) => (
          <BlueprintChip key={service} label={service} onRemove={() => toggle(service)} />
        ))}
      <div className={styles.row}>
        <TextField
          label="Custom service"
          labelHidden
          placeholder="Add custom service…"
          value={typed}
          onChange={({ target }) => editor.change({ chosen, typed: target.value })}
          onKeyDown={(event) => {
            // While an input method is composing, Enter belongs to it and must not add a
            // half-written service.
            if (event.key !== "Enter" || isComposing(event)) return;
            // Keeps Enter from its default action, such as submitting a form around the field.
            event.preventDefault();
            add();
          }}
        />
        <SignButton sign="plus" label="Add custom service" onClick={add} />
      </div>
      <EditorFoot refusal={editor.refusal} onSave={editor.save} onCancel={editor.cancel} />
    </div>
  );
}
