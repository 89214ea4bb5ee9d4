/**
 * A Python program that finds out the title, inputs and outputs of a smart component, without running the
 * component's code, which a language model has written. The component is the function `main`, or the last
 * public function if there is no `main`. The docstring of this function begins with the title. In its
 * sections "inputs:" and "outputs:", each parameter has a line such as "name (type): title".
 */
export const CODE_READER = String.raw`
import ast, importlib.util, re, sysconfig

TYPES = {'str': 'Str', 'int': 'Int', 'float': 'Float', 'bool': 'Bool', 'list': 'List', 'dict': 'Dict'}
PACKAGES = {'bs4': 'beautifulsoup4', 'cv2': 'opencv-python', 'docx': 'python-docx', 'PIL': 'pillow', 'yaml': 'PyYAML'}

def type_of(written):
    return TYPES.get((written or '').split('[')[0].strip().lower(), 'Any')

def is_standard(name):
    origin = getattr(importlib.util.find_spec(name), 'origin', None) or ''
    in_library = origin.startswith(sysconfig.get_path('stdlib')) and '-packages' not in origin
    return in_library or origin in ('built-in', 'frozen')

def packages_of(tree):
    names = []
    for node in ast.walk(tree):
        if isinstance(node, ast.Import):
            names += [alias.name for alias in node.names]
        elif isinstance(node, ast.ImportFrom) and not node.level:
            names.append(node.module)
    tops = dict.fromkeys(name.split('.')[0] for name in names)
    return [PACKAGES.get(name, name) for name in tops if not is_standard(name)]

def read_documentation(function):
    prose, sections, section = [], {'inputs': {}, 'outputs': {}}, None
    for line in filter(None, map(str.strip, (ast.get_docstring(function) or '').splitlines())):
        entry = re.fullmatch(r'(\w+)\s*(?:\((.*?)\))?\s*[:：]\s*(.*)', line)
        if entry and entry[1] in sections and not entry[3]:
            section = sections[entry[1]]
        elif section is None:
            prose.append(line)
        elif entry:
            section[entry[1]] = {'title': entry[3] or entry[1], 'types': type_of(entry[2])}
    return prose, sections['inputs'], sections['outputs']

def input_of(code, parameter, default, documented):
    field = {'key': parameter.arg, 'title': parameter.arg, 'types': 'Any', **documented.get(parameter.arg, {})}
    if parameter.annotation:
        field['types'] = type_of(ast.get_source_segment(code, parameter.annotation))
    constant = getattr(default, 'value', None) if isinstance(default, ast.Constant) else None
    if field['types'] == 'Bool':
        return {**field, 'formType': {'type': 'CHECKBOX'}, 'value': constant is True}
    piece = {'type': 'other', 'value': constant if isinstance(constant, str) else ''}
    if default and not isinstance(default, ast.Constant) or isinstance(constant, (int, float)):
        # Only a literal means the same outside the code.
        is_literal = not any(isinstance(part, ast.Name) for part in ast.walk(default))
        is_typed_in = constant is not None and field['types'] in ('Int', 'Float')
        if is_literal:
            piece = {'type': 'other' if is_typed_in else 'python', 'value': ast.get_source_segment(code, default)}
    return {**field, 'formType': {'type': 'INPUT_VARIABLE_PYTHON'}, 'required': not default, 'value': [piece]}

def describe(code):
    tree = ast.parse(code, 'smart_component')
    functions = [node for node in tree.body if isinstance(node, ast.FunctionDef) and node.name[0] != '_']
    if not functions:
        return None
    function = next((node for node in functions if node.name == 'main'), functions[-1])
    prose, inputs, outputs = read_documentation(function)
    if not outputs and any(isinstance(node, ast.Return) and node.value for node in ast.walk(function)):
        outputs = {'result': {'title': 'result', 'types': 'Any'}}
    signature = function.args
    defaults = [None] * (len(signature.args) - len(signature.defaults)) + signature.defaults + signature.kw_defaults
    parameters = zip(signature.args + signature.kwonlyargs, defaults)
    return {
        'title': prose[0] if prose else function.name,
        'comment': ' '.join(prose[1:]),
        'icon': 'magic-wand',
        'src': function.name,
        'inputList': [input_of(code, parameter, default, inputs) for parameter, default in parameters],
        'outputList': [{'key': key, **field, 'formType': {'type': 'RESULT'}} for key, field in outputs.items()],
        'packages': packages_of(tree),
    }
`
