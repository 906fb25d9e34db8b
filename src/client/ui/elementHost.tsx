import { useLayoutEffect, useRef } from 'preact/hooks';

interface ElementHostProps {
  readonly element: Node;
  readonly id?: string;
  readonly class?: string;
}

/** Shows a DOM node that other code owns, such as a package's panel or a canvas. Preact never touches its content. */
export function ElementHost({ element, ...attributes }: ElementHostProps) {
  const host = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const parent = host.current;
    parent?.replaceChildren(element);
    return () => parent?.replaceChildren();
  }, [element]);
  return <div ref={host} {...attributes} />;
}
