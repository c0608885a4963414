import type { House } from "./sessions";

/**
 * What a person or a test orders on the Desk's page for later, such as the next reply. Each order is met once, first
 * come; nothing of it is kept when the House closes.
 */
export const ordersOf =
  <Order>(name: string) =>
  ({ orders }: Pick<House, "orders">): Order[] => {
    const known = orders.get(name) ?? [];
    orders.set(name, known);
    return known as Order[];
  };
