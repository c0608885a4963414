import { useEffect, useState } from "react";

/** An address for bytes in this page, released with the view or once there are others. */
export function useBlobAddress(bytes: Blob | undefined): string {
  const [address, setAddress] = useState("");
  useEffect(() => {
    if (!bytes) return;
    const own = URL.createObjectURL(bytes);
    setAddress(own);
    return () => {
      URL.revokeObjectURL(own);
      setAddress("");
    };
  }, [bytes]);
  return address;
}
