/*
 * The local House's live map: what the hosted map service's script is to a deployed terminal. It offers what
 * src/workspace/map/mapService.ts names, over a simple drawing of the coast.
 */

// biome-ignore lint/correctness/noUnusedVariables: called below this text where the House serves it
function putLiveMapOnPage({ ground, groundZoom, names }) {
  const within = (low, value, high) => Math.min(high, Math.max(low, value));
  const world = ({ lat, lng }) => {
    const sine = Math.sin((lat * Math.PI) / 180);
    return { x: 256 * (lng / 360 + 0.5), y: 256 * (0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)) };
  };
  const earth = ({ x, y }) => ({
    lat: (Math.atan(Math.sinh(Math.PI * (1 - y / 128))) * 180) / Math.PI,
    lng: (x / 256 - 0.5) * 360,
  });
  const element = (tag, style = {}, children = []) => {
    const made = document.createElement(tag);
    Object.assign(made.style, style);
    made.append(...children);
    return made;
  };
  const LOOKS = {
    road: { land: "#1d1a14", water: "#0f1a22", road: "#2a2620", text: "#8a8578" },
    satellite: { land: "#8d7b5c", water: "#1c4a5e", road: "#a8987a", text: "transparent" },
    hybrid: { land: "#8d7b5c", water: "#1c4a5e", road: "#d9cba8", text: "#fff8e6" },
  };

  function createMap(host, options) {
    let middle = world(options.center);
    let zoom = options.zoom;
    let inStreet = false;
    const listeners = { dragend: [], zoom: [], idle: [], streetview: [] };
    const tell = (event) => {
      for (const listener of listeners[event]) listener();
    };
    const kept = new Set();

    const groundLayer = element("div", { position: "absolute", inset: 0, transformOrigin: "center" });
    groundLayer.innerHTML = `<svg width="100%" height="100%" style="display:block"><g>${ground}</g></svg>`;
    const drawing = groundLayer.querySelector("g");
    const pins = element("div", { position: "absolute", inset: 0 });
    const street = element("div", { position: "absolute", inset: 0, display: "none" });
    const view = element(
      "div",
      { position: "absolute", inset: 0, overflow: "hidden", touchAction: "none", cursor: "grab" },
      [groundLayer, pins],
    );
    view.tabIndex = 0;
    view.setAttribute("role", "application");
    view.setAttribute("aria-label", "Map. Arrow keys move it, plus and minus change the zoom.");
    host.append(view, street);

    const place = (point) => {
      const { x, y } = world(point);
      const scale = 2 ** zoom;
      return { x: view.clientWidth / 2 + (x - middle.x) * scale, y: view.clientHeight / 2 + (y - middle.y) * scale };
    };
    const draw = () => {
      const scale = 2 ** zoom;
      const x = view.clientWidth / 2 - middle.x * scale;
      const y = view.clientHeight / 2 - middle.y * scale;
      drawing.setAttribute("transform", `translate(${x} ${y}) scale(${2 ** (zoom - groundZoom)})`);
      for (const { node, point, metres } of kept) {
        const at = place(point);
        node.style.left = `${at.x}px`;
        node.style.top = `${at.y}px`;
        if (!metres) continue;
        const across = (2 * metres * scale * 256) / (40_075_000 * Math.cos((point.lat * Math.PI) / 180));
        node.style.width = `${across}px`;
        node.style.height = `${across}px`;
      }
    };
    let resting = 0;
    const rest = () => {
      clearTimeout(resting);
      resting = setTimeout(() => tell("idle"), 120);
    };
    const show = (nextMiddle, nextZoom = zoom) => {
      const hasZoomed = nextZoom !== zoom;
      middle = nextMiddle;
      zoom = within(6, nextZoom, 20);
      draw();
      if (hasZoomed) tell("zoom");
      rest();
    };
    const keep = (entry, layer = pins) => {
      layer.append(entry.node);
      kept.add(entry);
      draw();
      return () => {
        entry.node.remove();
        kept.delete(entry);
      };
    };

    for (const { name, lat, lng } of names) {
      const node = element("span", {
        position: "absolute",
        translate: "-50% -50%",
        font: "500 11px Inter, sans-serif",
        whiteSpace: "nowrap",
        pointerEvents: "none",
      });
      node.className = "name";
      node.textContent = name;
      keep({ node, point: { lat, lng } }, groundLayer);
    }

    const touches = new Map();
    let dragged = false;
    const spread = () => {
      const [one, other] = [...touches.values()];
      return other ? Math.hypot(one.x - other.x, one.y - other.y) : 0;
    };
    view.addEventListener("pointerdown", (event) => {
      if (event.target.closest("button")) return;
      view.setPointerCapture(event.pointerId);
      touches.set(event.pointerId, { x: event.clientX, y: event.clientY });
      dragged = false;
    });
    view.addEventListener("pointermove", (event) => {
      const last = touches.get(event.pointerId);
      if (!last) return;
      const before = spread();
      touches.set(event.pointerId, { x: event.clientX, y: event.clientY });
      const share = 2 ** zoom * touches.size;
      dragged = true;
      const pinch = before ? Math.log2(spread() / before) : 0;
      show(
        { x: middle.x - (event.clientX - last.x) / share, y: middle.y - (event.clientY - last.y) / share },
        zoom + pinch,
      );
    });
    const letGo = (event) => {
      if (touches.delete(event.pointerId) && dragged && touches.size === 0) tell("dragend");
    };
    view.addEventListener("pointerup", letGo);
    view.addEventListener("pointercancel", letGo);
    view.addEventListener(
      "wheel",
      (event) => {
        event.preventDefault();
        show(middle, zoom - event.deltaY / 400);
      },
      { passive: false },
    );
    view.addEventListener("keydown", (event) => {
      const step = 60 / 2 ** zoom;
      const moves = { ArrowLeft: [-step, 0], ArrowRight: [step, 0], ArrowUp: [0, -step], ArrowDown: [0, step] };
      const move = moves[event.key];
      if (event.target !== view) return;
      if (move) show({ x: middle.x + move[0], y: middle.y + move[1] });
      else if (event.key === "+" || event.key === "=") show(middle, zoom + 1);
      else if (event.key === "-") show(middle, zoom - 1);
      else return;
      event.preventDefault();
      if (move) tell("dragend");
    });

    const leaveStreet = element("button", { position: "absolute", top: "12px", right: "12px", padding: "8px 12px" });
    leaveStreet.type = "button";
    leaveStreet.textContent = "Back to the map";
    leaveStreet.addEventListener("click", () => {
      inStreet = false;
      street.style.display = "none";
      tell("streetview");
    });

    const sizes = new ResizeObserver(draw);
    sizes.observe(view);
    const setLook = ({ type, colours, tilt }) => {
      const look = { ...LOOKS[type] };
      const wanted = { geometry: "land", water: "water", road: "road", "label text": "text" };
      for (const { what, colour } of colours) if (wanted[what]) look[wanted[what]] = colour;
      view.style.background = look.water;
      groundLayer.style.color = look.text;
      for (const each of drawing.querySelectorAll(".land")) each.setAttribute("fill", look.land);
      for (const each of drawing.querySelectorAll(".road, .street")) {
        each.setAttribute("fill", "none");
        each.setAttribute("stroke", look.road);
        each.setAttribute("stroke-width", each.classList.contains("road") ? 3 : 1);
        each.setAttribute("vector-effect", "non-scaling-stroke");
      }
      groundLayer.dataset.tilt = tilt;
      turn();
    };
    let heading = 0;
    const turn = () => {
      const tilt = Number(groundLayer.dataset.tilt ?? 0);
      const turned = tilt ? `perspective(900px) rotateX(${tilt / 2}deg) rotate(${-heading}deg) scale(1.6)` : "none";
      groundLayer.style.transform = turned;
      pins.style.transform = turned;
    };
    setLook(options.look);
    draw();
    rest();

    return {
      on: (event, listener) => listeners[event].push(listener),
      center: () => earth(middle),
      zoom: () => Math.round(zoom * 10) / 10,
      bounds: () => {
        const half = { x: view.clientWidth / 2 ** (zoom + 1), y: view.clientHeight / 2 ** (zoom + 1) };
        const northEast = earth({ x: middle.x + half.x, y: middle.y - half.y });
        const southWest = earth({ x: middle.x - half.x, y: middle.y + half.y });
        return { north: northEast.lat, east: northEast.lng, south: southWest.lat, west: southWest.lng };
      },
      setLook,
      setHeading: (degrees) => {
        heading = degrees;
        turn();
      },
      setView: (point, nextZoom) => show(world(point), nextZoom),
      fit: (points, margin) => {
        const all = points.map(world);
        const [left, right] = [Math.min(...all.map(({ x }) => x)), Math.max(...all.map(({ x }) => x))];
        const [top, bottom] = [Math.min(...all.map(({ y }) => y)), Math.max(...all.map(({ y }) => y))];
        const room = (size, span) => Math.log2(Math.max(40, size - 2 * margin) / Math.max(span, 1e-6));
        const nextZoom = Math.min(room(view.clientWidth, right - left), room(view.clientHeight, bottom - top), 16);
        show({ x: (left + right) / 2, y: (top + bottom) / 2 }, nextZoom);
      },
      panTo: (point) => show(world(point)),
      addMarker: ({ position, label, circle, tooltip, order, onClick }) => {
        const across = `${circle.radius * 2}px`;
        const node = element(onClick ? "button" : "span", {
          position: "absolute",
          display: "grid",
          placeItems: "center",
          width: across,
          height: across,
          padding: 0,
          translate: "-50% -50%",
          zIndex: order,
          font: `${label.fontWeight} ${label.fontSize} Inter, sans-serif`,
          color: label.color,
          background: circle.fill,
          border: `${circle.outlineWidth}px solid ${circle.outline}`,
          borderRadius: "50%",
          cursor: onClick ? "pointer" : "inherit",
        });
        node.textContent = label.text;
        node.title = tooltip;
        node.setAttribute("aria-label", tooltip);
        if (onClick) node.addEventListener("click", onClick);
        return keep({ node, point: position });
      },
      addCircle: ({ center, radius, outline, outlineOpacity, fill, fillOpacity }) => {
        const mixed = (colour, opacity) => `color-mix(in srgb, ${colour} ${opacity * 100}%, transparent)`;
        const node = element("span", {
          position: "absolute",
          translate: "-50% -50%",
          background: mixed(fill, fillOpacity),
          border: `1px solid ${mixed(outline, outlineOpacity)}`,
          borderRadius: "50%",
          pointerEvents: "none",
        });
        return keep({ node, point: center, metres: radius });
      },
      isStreetViewShown: () => inStreet,
      showStreetView: ({ lat, lng }) => {
        inStreet = true;
        street.replaceChildren(leaveStreet);
        const seed = Math.abs(Math.round((lat * 7 + lng * 13) * 1000));
        const houses = Array.from({ length: 9 }, (_, at) => 60 + ((seed * (at + 3)) % 140));
        const walls = houses.map(
          (height, at) => `<rect x="${at * 90}" y="${260 - height}" width="84" height="${height}" fill="#3a352a"/>`,
        );
        street.insertAdjacentHTML(
          "afterbegin",
          `<svg viewBox="0 0 800 450" preserveAspectRatio="xMidYMid slice" width="100%" height="100%"><rect width="800" height="450" fill="#c98f5a"/>${walls.join("")}<path d="M0 260H800V450H0Z" fill="#6b5a41"/><path d="M360 260H440L640 450H160Z" fill="#2a2620"/></svg>`,
        );
        street.style.display = "block";
        tell("streetview");
      },
      close: () => {
        clearTimeout(resting);
        sizes.disconnect();
        view.remove();
        street.remove();
      },
    };
  }

  window.zqMaps = { createMap };
}
