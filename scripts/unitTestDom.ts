// The DOM of unit tests has no layout.
document.elementsFromPoint = () => []
