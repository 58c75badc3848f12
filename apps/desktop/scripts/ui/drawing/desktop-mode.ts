/** The desktop shell leaves its mark before the page loads; the style sheets do the rest. */
if (Reflect.get(globalThis, "KVOS_DESKTOP")) document.body.classList.add("desktop");

export {};
