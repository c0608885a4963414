import type { HouseMode } from "../../../session/houseMode";
import type { Capability, CapabilityCatalog } from "../capabilityCatalog";
import { CAPABILITY_PHRASES, CONFIRM_CAPABILITY_PROMPTS } from "./capabilityPhrases";
import { isConnectedPanel } from "./capabilityResolution";

/** What the member can ask for here, each with words that do. */
export function suggestedCapabilityCommands(
  { capabilities }: CapabilityCatalog,
  nativePanels: readonly string[] = [],
  houseMode: HouseMode = "real_estate",
): (Capability & { prompt: string })[] {
  const usable = capabilities.filter(({ available }) => available !== false);
  const usableIds = new Set(usable.map(({ id }) => id));
  const promptFor = (id: string) => {
    // The words of a shared name open the first workflow that the member has.
    const row =
      CAPABILITY_PHRASES.find(({ ids }) => ids.find((each) => usableIds.has(each)) === id) ??
      CAPABILITY_PHRASES.find(({ ids }) => ids.includes(id));
    return row?.prompt ?? CONFIRM_CAPABILITY_PROMPTS.get(id);
  };
  return usable
    .filter(({ house_modes, panel_id }) => {
      return (house_modes?.includes(houseMode) ?? true) && isConnectedPanel(panel_id, nativePanels);
    })
    .flatMap((capability) => {
      const prompt = promptFor(capability.id);
      return prompt ? [{ ...capability, prompt }] : [];
    });
}
