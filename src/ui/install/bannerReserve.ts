import { type RefObject, useEffect, useState } from "react";
import { hear } from "../../shell/houseEvents";
import "../../shell/viewport/viewportCalibration";

const shells = [".client-viewport-shell", ".broker-viewport-shell", ".capital-viewport-shell", ".desk-viewport-shell"];

/** How much of the window's bottom the banner takes, with a little air; nothing while it is hidden. */
export function measureReserve(banner: Element): number {
  const { top, height } = banner.getBoundingClientRect();
  return height === 0 ? 0 : Math.max(0, Math.ceil(window.innerHeight - top + 8));
}

/** Measures the banner's reserve anew whenever its place may have changed. */
export function useBannerReserve(banner: RefObject<Element | null>, shown: boolean, layout: string): number {
  const [reserve, setReserve] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another layout has another place
  useEffect(() => {
    const element = banner.current;
    if (!shown || !element) return;
    const measure = () => setReserve(measureReserve(element));
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    window.addEventListener("resize", measure);
    const stopHearing = hear("zq:viewport-calibrated", measure);
    measure();
    return () => {
      sizes.disconnect();
      window.removeEventListener("resize", measure);
      stopHearing();
    };
  }, [banner, shown, layout]);
  return reserve;
}

/** Ends the workspace above the banner, scrolls focused fields clear of it, and hides it where it would stand in the way. */
export function bannerRules(reserve: number): string {
  const whole = "var(--zq-app-height, 100%)";
  const under = (attribute: string, ...elements: string[]) =>
    elements.map((element) => `:root[${attribute}="open"] ${element}`).join(",");
  return `
:root { --zq-banner-reserve: ${reserve}px; scroll-padding-bottom: ${reserve}px; }
${shells.join(",")} { max-height: max(0px, calc(var(--zq-app-height, 100dvh) - ${reserve}px)) !important; }
${under("data-zq-call", ".zq-install-banner")}, [data-zq-low] .zq-install-banner { display: none !important; }
@media (max-width: 767px) {
  ${under("data-zq-drawer", ".zq-install-banner")}, ${under("data-zq-kbd", ".zq-install-banner")} { display: none !important; }
  ${under("data-zq-drawer", ...shells)}, ${under("data-zq-kbd", ...shells, "#root", ".desk-shell")} { max-height: ${whole} !important; }
}`;
}
